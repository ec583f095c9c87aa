#include "tests/engine/Headless.h"

using testing::ElementsAre;

class NodeTest : public Headless {};

TEST_F(NodeTest, PlacesFollowAnchorScaleAndRotation) {
    auto parent = stage({100, 100});
    parent->setPosition(200, 300);
    auto child = make<Node>();
    child->setSize({20, 10});
    child->setAnchor({0.5, 0.5});
    child->setPosition(50, 50);
    child->setRotation(90); // clockwise: its right side points down
    child->setScale(-2, 1);
    parent->add(child);

    const Point right = child->toWindow({20, 5});
    EXPECT_NEAR(right.x, 250, 1e-3);
    EXPECT_NEAR(right.y, 370, 1e-3); // mirrored, so up
    const Point back = child->fromWindow(right);
    EXPECT_NEAR(back.x, 20, 1e-3);
    const Rect bounds = child->bounds();
    EXPECT_NEAR(bounds.width, 10, 1e-3);
    EXPECT_NEAR(bounds.height, 40, 1e-3);

    EXPECT_TRUE(child->containsWindow(right));
    parent->setScale(0); // shrunk to nothing, it can be touched nowhere
    EXPECT_FALSE(child->containsWindow({200, 300}));
}

TEST_F(NodeTest, ChildrenStandInDrawingOrder) {
    auto parent = stage();
    std::vector<Ref<Node>> nodes;
    for (const double z : {1., 0., 1., -1.}) {
        nodes.push_back(make<Node>());
        parent->add(nodes.back(), z, int(nodes.size()));
    }
    const auto tags = [&] {
        std::vector<int> all;
        for (const auto& child : parent->children()) all.push_back(child->tag());
        return all;
    };
    EXPECT_THAT(tags(), ElementsAre(4, 2, 1, 3));
    nodes[0]->setZ(0.5);
    nodes[0]->setZ(1); // goes last among its equals
    EXPECT_THAT(tags(), ElementsAre(4, 2, 3, 1));
}

TEST_F(NodeTest, EnterAndExitReachEveryNodeOnceInOrder) {
    std::vector<std::string> heard;
    auto scene = makeLayer();
    const auto watched = [&](Node& parent, const std::string& name) {
        auto node = make<Node>();
        node->onEnter([&heard, name] { heard.push_back("+" + name); });
        node->onExit([&heard, name] { heard.push_back("-" + name); });
        parent.add(node);
        return node;
    };
    auto first = watched(*scene, "first");
    auto inner = watched(*first, "inner");
    auto second = watched(*scene, "second");
    // An exit handler may remove other layers and add to later ones; each node still exits once.
    first->onExit([&] {
        inner->remove();
        watched(*second, "late");
    });

    engine().director.replace(scene);
    EXPECT_TRUE(heard.empty());
    steps(1);
    EXPECT_THAT(heard, ElementsAre("+first", "+inner", "+second"));
    heard.clear();
    engine().director.replace(makeLayer());
    steps(1);
    EXPECT_THAT(heard, ElementsAre("-first", "-inner", "+late", "-second", "-late"));
}

TEST_F(NodeTest, NobodyHearsOfAnEntranceThatIsOver) {
    auto node = make<Node>();
    bool heard = false;
    node->onEnter([&] { node->remove(); });
    node->onEnter([&] { heard = true; });
    engine().director.scene().add(node);
    EXPECT_FALSE(heard);
}

TEST_F(NodeTest, MovingToAnotherParentKeepsPlaceAndRaisesNothing) {
    auto from = stage(), to = stage(), node = make<Node>();
    from->setPosition(100, 50);
    from->setRotation(30);
    to->setScale(-2, 2);
    from->add(node);
    node->setPosition(10, 20);
    bool left = false;
    node->onExit([&] { left = true; });
    const Point corner = node->toWindow({5, 7});
    node->moveTo(*to, true);
    EXPECT_NEAR(distance(node->toWindow({5, 7}), corner), 0, 1e-3);
    EXPECT_FALSE(left);
    EXPECT_EQ(node->parent(), to.get());
    node->remove();
    EXPECT_TRUE(left);
}

TEST_F(NodeTest, RemovalEndsActionsAndTimersOfAllBelow) {
    auto parent = stage(), child = make<Node>();
    parent->add(child);
    int calls = 0;
    child->run(sequence(delay(0.1), call([&] { ++calls; })));
    child->every(0.1, [&](double) { ++calls; });
    parent->remove();
    engine().director.scene().add(parent);
    seconds(1);
    EXPECT_EQ(calls, 0);
}

TEST_F(NodeTest, NothingIsLeftBehind) {
    const int before = Object::living();
    {
        auto first = stage(), last = first;
        for (int i = 0; i < 100'000; ++i) {
            auto next = make<Node>();
            last->add(next);
            last = next;
            if (i % 1000 == 0) last = first; // deep, but not deeper than a stack
        }
        first->remove();
    }
    steps(1);
    EXPECT_EQ(Object::living(), before);
}

TEST_F(NodeTest, WeakReferencesEndWithTheLastHolder) {
    auto node = make<Node>();
    const Weak<Node> weak(node);
    Node* plain = node.get();
    EXPECT_EQ(weak.get(), plain);
    node = nullptr;
    EXPECT_FALSE(weak);
    engine().director.scene().add(plain); // still whole, and held again
    steps(1);
    EXPECT_EQ(weak.get(), plain);
}
