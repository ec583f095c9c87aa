#include "src/common/WoodenFrame.h"

#include "engine/Engine.h"

void drawWoodenFrame(Renderer& renderer, const Rect& window) {
    constexpr Color WOODS[]{{74, 42, 16}, {66, 37, 13}, {78, 45, 18}};
    constexpr Color GAP{42, 22, 6}, LIT{92, 56, 24}, GOLD{255, 211, 122}, RIM{122, 74, 30};
    constexpr float BOARD = 84, LINE = 3;
    const auto fill = [&](const Rect& box, Color color) {
        renderer.box({}, box, {color, color, color, color});
    };

    const int half = int(window.width / 2 / BOARD) + 1; // two boards meet in the middle
    for (int i = -half; i < half; ++i) {
        const float x = window.centre().x + float(i) * BOARD;
        fill({x, window.y, BOARD, window.height}, WOODS[(i + 3 * half) % 3]);
        fill({x, window.y, LINE, window.height}, GAP);
        fill({x + LINE, window.y, LINE, window.height}, LIT);
    }
    const Size picture = engine().window();
    for (const auto& [edge, color] : {std::pair{12.f, GAP}, {8.f, GOLD}, {4.f, RIM}})
        fill({-edge, -edge, picture.width + 2 * edge, picture.height + 2 * edge}, color);
}
