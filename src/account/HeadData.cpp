#include "src/account/HeadData.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"

namespace {
constexpr const char* KEPT_PICTURES = "headdata"; ///< in the store
constexpr int64_t DAY = 86400;
constexpr float SIZE = 90;

/// Addresses come with "%2F" and the like.
std::string decode(const std::string& address) {
    std::string plain;
    for (size_t i = 0; i < address.size(); ++i) {
        const bool coded = address[i] == '%' && i + 2 < address.size() && isxdigit(uint8_t(address[i + 1]))
                           && isxdigit(uint8_t(address[i + 2]));
        plain += coded ? char(std::stoi(address.substr(i + 1, 2), nullptr, 16)) : address[i];
        if (coded) i += 2;
    }
    return plain;
}

/// Stands in for a picture that has not come, and is the shape of all.
Ref<Sprite> plainPortrait() {
    engine().frames.load("newui/character.plist");
    return make<Sprite>("playerframe_moren.png");
}

/// By address: the file, and when it was fetched.
Json keptPictures() { return parseJson(engine().store.getText(KEPT_PICTURES)).value_or(Json::object()); }

void fetch(const std::string& address) {
    engine().http.getPicture(decode(address), [address](const std::string& file) {
        if (file.empty()) return;
        Json kept = keptPictures();
        kept[address] = {{"file", file}, {"ts", engine().clock.seconds()}};
        engine().store.set(KEPT_PICTURES, kept.dump());
        engine().frames.forget(file);
    });
}

Ref<Sprite> findPicture(const std::string& address, int icon) {
    if (address.empty()) {
        engine().frames.load("ui/icon_player.plist");
        return make<Sprite>(text("playerName_", icon, ".png"));
    }
    const Json pictures = keptPictures();
    const auto kept = pictures.find(address);
    const bool known = kept != pictures.end();
    const Ref<Frame> frame = known ? engine().frames.find(kept->at("file").get<std::string>()) : nullptr;
    const bool usable = frame && frame->texture; // the file may be gone
    if (!usable || std::abs(engine().clock.seconds() - kept->at("ts").get<int64_t>()) > DAY) fetch(address);
    if (!usable) return plainPortrait();
    const auto picture = make<Sprite>(frame);
    picture->setScale(SIZE / frame->size.width, SIZE / frame->size.height);
    return picture;
}
}

Ref<Node> HeadData::showIcon(const std::string& address, int icon) {
    const auto portrait = make<Node>();
    const auto round = make<ClipNode>(plainPortrait());
    round->add(findPicture(address, icon));
    portrait->add(round);
    portrait->add(make<Sprite>("playerframe_wai.png"));
    return portrait;
}

Ref<Node> HeadData::showIcon() {
    return showIcon(server().thirdParty.extra("avtar"), account().player.playerIcon);
}
