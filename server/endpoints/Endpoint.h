#pragma once
#include "server/Deeds.h"
#include "server/Items.h"
#include "server/Realm.h"
#include "server/Request.h"

/// A request at work. What it does is kept only if it is not refused in the end.
struct ServerCall {
    Realm& realm;
    Account& account;
    JsonText reply{}; ///< its data
    Deeds deeds{};    ///< for tasks and achievements
};

/// What a reply holds besides the members that the endpoint adds itself.
enum class Tells {
    Nothing,
    Player,  ///< after a login: the game asks for everything else
    Changes, ///< the player, and every section in which the account has changed
    Bonds,   ///< the same, and the bonds completed since the game was last told
};

/// Whether a request with fields may come without a counter. Without one nobody can tell a repetition.
enum class Counter { Needed, Optional };

struct Endpoint {
    const char* name;
    Tells tells;
    std::vector<const char*> fields;
    Counter counter;
    std::function<Refusal(ServerCall&, const Fields&)> run;

    /// The function takes the values of the fields in their order: numbers, texts, and what is read from
    /// JSON. It may leave out the last ones.
    template <class... Values>
    Endpoint(const char* endpoint, Tells what, Refusal (*function)(ServerCall&, Values...),
             std::vector<const char*> names = {}, Counter needed = Counter::Needed)
        : name(endpoint), tells(what), fields(names), counter(needed) {
        run = [=](ServerCall& call, const Fields& sent) -> Refusal {
            std::optional<std::tuple<std::decay_t<Values>...>> values;
            try {
                [[maybe_unused]] auto field = names.begin();
                values =
                    std::tuple<std::decay_t<Values>...>{valueOf<std::decay_t<Values>>(sent, *field++)...};
            } catch (const std::exception&) { return "HintInvalidParam"; }
            return std::apply([&](auto&... value) { return function(call, value...); }, *values);
        };
    }

private:
    /// A missing field is an empty text; only texts and optional values may be missing.
    template <class T> static T valueOf(const Fields& sent, const char* name) {
        const auto field = sent.find(name);
        const std::string value(field == sent.end() ? std::string_view() : field->second);
        if constexpr (std::is_same_v<T, std::string>)
            return value;
        else if constexpr (detail::isOptional<T>)
            return value.empty() ? T() : T(valueOf<typename T::value_type>(sent, name));
        else if constexpr (std::is_arithmetic_v<T>)
            return read<T>(Json(value));
        else
            return read<T>(parseJson(value).value());
    }
};

/// Each group has a file of its own in this folder.
std::vector<Endpoint> accountEndpoints();
std::vector<Endpoint> battleEndpoints();
std::vector<Endpoint> levelEndpoints();
std::vector<Endpoint> shopEndpoints();
std::vector<Endpoint> orderEndpoints();
std::vector<Endpoint> mailEndpoints();
std::vector<Endpoint> rewardEndpoints();
std::vector<Endpoint> towerEndpoints();
std::vector<Endpoint> equipmentEndpoints();
std::vector<Endpoint> legionEndpoints();
