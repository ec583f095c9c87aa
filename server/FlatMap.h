#pragma once
#include "base/Fields.h"

/// A map in one piece of memory, sorted by key. Accounts hold many, and are copied for each request.
template <class Key, class T> struct FlatMap : std::vector<std::pair<Key, T>> {
    using mapped_type = T;

    /// What the key stands for; nothing but defaults when it is missing.
    const T& get(const Key& key) const {
        static const T none{};
        const auto place = std::ranges::lower_bound(*this, key, {}, &std::pair<Key, T>::first);
        return place != this->end() && place->first == key ? place->second : none;
    }
    /// Adds the key when it is missing.
    T& operator[](const Key& key) {
        auto place = std::ranges::lower_bound(*this, key, {}, &std::pair<Key, T>::first);
        if (place == this->end() || place->first != key) place = this->insert(place, {key, T()});
        return place->second;
    }
};

template <class Key, class T> struct detail::Reader<FlatMap<Key, T>> {
    static FlatMap<Key, T> from(const Json& json) {
        const auto sorted = read<std::map<Key, T>>(json);
        FlatMap<Key, T> map;
        map.assign(sorted.begin(), sorted.end());
        return map;
    }
};
