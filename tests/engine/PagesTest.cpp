#include "engine/Pages.h"
#include "base/Random.h"

#include <gtest/gtest.h>

TEST(Pages, BoxesNeverOverlap) {
    Pages pages;
    Random random(7);
    std::vector<Pages::Box> boxes;
    const auto fill = [&](int count) {
        for (int i = 0; i < count; ++i) {
            const int largest = random.range(0, 9) ? 200 : 2000;
            const int width = int(random.range(12, largest)), height = int(random.range(12, largest));
            const Pages::Box box = pages.take(width, height);
            ASSERT_TRUE(box.width == width && box.height == height);
            ASSERT_TRUE(box.x >= 0 && box.x + width <= Pages::WIDTH && box.y >= 0
                        && box.y + height <= Pages::HEIGHT);
            for (const Pages::Box& other : boxes)
                ASSERT_TRUE(box.page != other.page || box.x >= other.x + other.width
                            || other.x >= box.x + width || box.y >= other.y + other.height
                            || other.y >= box.y + height);
            boxes.push_back(box);
        }
    };
    fill(300);
    for (int round = 0; round < 20; ++round) {
        for (int i = 0; i < 100; ++i) {
            const auto gone = boxes.begin() + random.range(0, int(boxes.size()) - 1);
            pages.giveBack(*gone);
            boxes.erase(gone);
        }
        fill(100);
    }
}

TEST(Pages, APictureLargerThanAPageShrinks) {
    const PagePicture line({1, 5000, std::vector<uint8_t>(20'000, 200)});
    EXPECT_EQ(line.width, 1);
    EXPECT_EQ(line.height, 2500);
    EXPECT_EQ(line.sizes[0].pixels[0], 200);
}

TEST(Pages, BattlesThatComeAndGoNeedNoMorePages) {
    Pages pages;
    Random random(7);
    std::vector<Pages::Box> battle;
    for (int i = 0; i < 200; ++i) {
        battle.push_back(pages.take(2040, 1812));
        battle.push_back(pages.take(1448, i % 2 ? 2280 : 2858));
        for (int k = 0; k < 6; ++k)
            battle.push_back(pages.take(1000 + i * 7919 % 15 * 64, 140 + i * 7919 % 15 * 20));
        for (int k = 0; k < 8; ++k) pages.take(60, 60); // characters that stay
        while (!battle.empty()) {
            const auto gone = battle.begin() + random.range(0, int(battle.size()) - 1);
            pages.giveBack(*gone);
            battle.erase(gone);
        }
    }
    EXPECT_LE(pages.count(), 5);
}
