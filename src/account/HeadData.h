#pragma once
#include "base/Json.h"
#include "engine/Sprite.h"

/// Portraits: the built-in ones, by number, and pictures from the addresses of players, which are fetched and
/// kept on the device for a day.
class HeadData {
public:
    HeadData();

    /// A round portrait in its ring: the picture of the address or, without one, the built-in one. Until the
    /// picture has come it is a plain one.
    Ref<Node> showIcon(const std::string& address, int icon);
    /// The player's own, and its picture alone.
    Ref<Node> showIcon();
    Ref<Sprite> showPicture();

private:
    Ref<Sprite> findPicture(const std::string& address, int icon);
    void fetch(const std::string& address);

    Json mKept; ///< by address: the file and when it was fetched
};
