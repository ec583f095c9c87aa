#include "engine/Sprite.h"
#include "src/account/Account.h"
#include "tests/engine/WebServer.h"

#include <atomic>

/// Players' pictures on a web server.
class HeadDataTest : public WebServer {
protected:
    std::atomic<int> fetched = 0;

    void SetUp() override {
        engine().files.addSearchPath(folder);
        server.Get("/heads/ann.png", [&](const httplib::Request&, httplib::Response& response) {
            ++fetched;
            // Eight by four pixels.
            const char png[] = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x04\x08\x06\0\0\0";
            response.set_content(std::string(png, sizeof png - 1), "image/png");
        });
        newAccount();
    }
    /// The picture inside the ring.
    Ref<Node> show(const std::string& picture) {
        const Ref<Node> portrait = account().head.showIcon(picture, 3);
        return portrait->children().at(0)->children().at(0);
    }
    bool wasFetched(int times) {
        return wait([&] { return fetched == times && !engine().http.busy(); });
    }
};

TEST_F(HeadDataTest, PicturesAreKeptForADay) {
    const std::string ann = address + "/heads%2Fann.png";
    EXPECT_EQ(show(ann)->bounds().width, 0) << "a plain portrait until it has come";
    ASSERT_TRUE(wasFetched(1));
    newAccount(); // it belongs to the device
    EXPECT_EQ(show(ann)->bounds().width, 90);
    EXPECT_EQ(show(ann)->bounds().height, 90);
    clock.time += 86400;
    show(ann);
    EXPECT_FALSE(engine().http.busy());
    clock.time += 1;
    EXPECT_EQ(show(ann)->bounds().width, 90);
    ASSERT_TRUE(wasFetched(2));

    std::filesystem::remove_all(folder / "pictures");
    engine().frames.purge();
    engine().files.forgetFound();
    EXPECT_EQ(show(ann)->bounds().width, 0);
    EXPECT_TRUE(wasFetched(3));
}
