#include "src/account/HeadData.h"

#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"
#include "tests/engine/WebServer.h"

#include <atomic>

/// Players' pictures on a web server.
class HeadDataTest : public WebServer {
protected:
    std::atomic<int> fetched = 0;
    /// Eight by four pixels.
    const std::string png{"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x04\x08\x06\0\0\0", 29};

    void SetUp() override {
        engine().files.addSearchPath(folder);
        server.Get("/heads/ann.png", [&](const httplib::Request&, httplib::Response& response) {
            ++fetched;
            response.set_content(png, "image/png");
        });
        newAccount();
    }
    /// The picture inside the ring.
    Ref<Node> show(const std::string& picture) {
        const Ref<Node> portrait = HeadData::showIcon(picture, 3);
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

TEST_F(HeadDataTest, ThePlainPortraitNeedsNoScreenBeforeIt) {
    const auto art = engine().files.createFolder("newui");
    writeFile(art / "character.png", png);
    writeFile(art / "character.plist", R"({"pictures": "character.png", "density": 1,
        "frames": {"playerframe_moren.png": [0, 999, 8, 4, 0, 0, 8, 4]}})");
    Endpoints connection;
    ::server().thirdParty.mExData["avtar"] = address + "/nobody.png";
    EXPECT_EQ(HeadData::showIcon()->children()[0]->children()[0]->size().width, 8);
    EXPECT_TRUE(wasFetched(0));
}
