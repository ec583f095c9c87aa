#include "src/frame/List.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

class ListTest : public testing::Test {
protected:
    List<int> list;

    void SetUp() override {
        for (const int value : {3, 1, 2, 1}) list.pushBack(value);
    }
    void TearDown() override {
        list.clear();
        Object::destroyReleased();
    }
    std::vector<int> values() const {
        std::vector<int> all, back;
        for (auto* node = list.first(); node; node = node->mNext.get()) all.push_back(node->mValue);
        for (auto* node = list.last(); node; node = node->mPrev.get())
            back.insert(back.begin(), node->mValue);
        EXPECT_EQ(all, back);
        EXPECT_EQ(int(all.size()), list.size());
        return all;
    }
};

TEST_F(ListTest, TakesAndGivesAtBothEnds) {
    list.pushFront(0);
    list.insertBefore(list.get(2), 7);
    list.insertAfter(list.last(), 8);
    EXPECT_THAT(values(), ElementsAre(0, 3, 7, 1, 2, 1, 8));
    EXPECT_EQ(list.popFront(), 0);
    EXPECT_EQ(list.popBack(), 8);
    list.eraseByValue(1); // the first of them
    list.eraseByValue(99);
    EXPECT_THAT(values(), ElementsAre(3, 7, 2, 1));
    while (list.popBack()) {}
    EXPECT_EQ(list.popFront(), std::nullopt);
    EXPECT_EQ(list.first(), nullptr);
    EXPECT_EQ(list.last(), nullptr);
    list.pushFront(5);
    EXPECT_THAT(values(), ElementsAre(5));
    EXPECT_EQ(list.get(1), nullptr);
}

TEST_F(ListTest, AWalkGoesOnWhateverIsErased) {
    std::vector<int> seen;
    for (auto* node = list.first(); node; node = node->mNext.get()) {
        seen.push_back(node->mValue);
        list.erase(node);
    }
    EXPECT_THAT(seen, ElementsAre(3, 1, 2, 1));
    EXPECT_EQ(list.size(), 0);

    SetUp();
    Ref<List<int>::Node> held = list.get(1);
    list.clear();
    Object::destroyReleased(); // also steps later
    EXPECT_EQ(held->mPrev.get(), nullptr);
    EXPECT_EQ(held->mNext->mNext->mValue, 1);
}

TEST_F(ListTest, SortsValuesNotNodes) {
    auto* first = list.first();
    list.sort();
    EXPECT_THAT(values(), ElementsAre(3, 2, 1, 1));
    list.sort(std::greater<int>());
    EXPECT_THAT(values(), ElementsAre(1, 1, 2, 3));
    EXPECT_EQ(list.first(), first);
}

TEST_F(ListTest, LongListsNeedNoDeepStack) {
    const int before = Object::living();
    for (int i = 0; i < 300'000; ++i) list.pushBack(i);
    list.clear();
    Object::destroyReleased();
    EXPECT_EQ(Object::living(), before - 4);
}
