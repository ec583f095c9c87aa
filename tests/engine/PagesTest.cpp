#include "engine/Pages.h"
#include "base/Random.h"

#include <gtest/gtest.h>

TEST(Pages, BoxesNeverOverlapAndNoRoomIsLost) {
    Random random(7);
    std::vector<Pages::Box> boxes;
    Pages pages;
    for (int round = 0; round < 5; ++round) {
        // Half of what was there has gone, here and there.
        std::erase_if(boxes, [&](const Pages::Box& box) {
            const bool gone = random.range(0, 1) == 0;
            if (gone) pages.giveBack(box);
            return gone;
        });
        for (int refused = 0; refused < 100;) {
            const int largest = random.range(0, 9) ? 200 : Pages::LARGEST;
            const int width = int(random.range(12, largest)), height = int(random.range(12, largest));
            const auto box = pages.take(width, height);
            if (!box) {
                const int page = refused++ % Pages::COUNT;
                std::vector<Pages::Box> taken;
                std::ranges::copy_if(boxes, std::back_inserter(taken),
                                     [&](const Pages::Box& other) { return other.page == page; });
                pages.tidy(page, taken);
                continue;
            }
            ASSERT_TRUE(box->width == width && box->height == height);
            ASSERT_TRUE(box->x >= 0 && box->x + width <= Pages::SIDE && box->y >= 0
                        && box->y + height <= Pages::SIDE && box->page < Pages::COUNT);
            for (const Pages::Box& other : boxes)
                ASSERT_TRUE(box->page != other.page || box->x >= other.x + other.width
                            || other.x >= box->x + width || box->y >= other.y + other.height
                            || other.y >= box->y + height);
            boxes.push_back(*box);
        }
        double used = 0;
        for (const Pages::Box& box : boxes) used += box.width * box.height;
        EXPECT_GT(used, 0.75 * Pages::COUNT * Pages::SIDE * Pages::SIDE);
    }
}
