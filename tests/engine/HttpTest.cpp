/*
 * Sends the engine's HTTP requests to a server run by the test itself and follows each one through
 * the server's handler back to the callback. Answers gather in one shared list that fills only
 * while the engine is stepped, so a test takes the answer to one request before it starts the
 * next. A failed request answers too, with an empty text. Once the engine has met an error,
 * requests still go out but no callback runs.
 */
#include "tests/engine/WebServer.h"

class HttpTest : public WebServer {
protected:
    std::vector<std::string> replies;
    const Http::Done note = [this](const std::string& reply) { replies.push_back(reply); };

    /// The one answer to what the test has asked for.
    std::string reply() {
        EXPECT_TRUE(replies.empty()) << "an answer came before any step";
        EXPECT_TRUE(wait([&] { return !replies.empty(); }));
        // A few more steps give a second answer to the same request the time to show up.
        steps(3);
        EXPECT_EQ(replies.size(), 1u);
        // Emptying the list readies it for the next request. The check keeps front() off an empty
        // list when no answer came.
        return replies.empty() ? "" : std::exchange(replies, {}).front();
    }
};

TEST_F(HttpTest, BodiesAndRepliesPassByteForByte) {
    std::string type;
    server.Post("/echo", [&](const httplib::Request& request, httplib::Response& response) {
        type = request.get_header_value("Content-Type");
        response.set_content("<" + request.body + ">", "text/plain");
    });
    // The length is given because the text would otherwise end at the \0 inside it. The 34 bytes
    // are 33 written ones, with three for each Chinese character, and the literal's closing zero.
    const std::string body{"name=洋葱&a=%41+b=c\0\xFF\r\n{\"x\": 1}", 34};
    // Answers must arrive even while the director is paused.
    engine().director.pause();
    engine().http.post(address + "/echo", body, note);
    EXPECT_EQ(reply(), "<" + body + ">");
    EXPECT_EQ(type, "application/x-www-form-urlencoded");

    // An address without a scheme works too. The brackets tell an empty body that arrived from a
    // failure, which would answer "".
    engine().http.post(text("127.0.0.1:", port, "/echo"), "", note);
    EXPECT_EQ(reply(), "<>");
}

TEST_F(HttpTest, EveryFailureAnswersAnEmptyText) {
    server.Get("/broken", [](const httplib::Request&, httplib::Response& response) {
        response.status = 500;
        response.set_content("sorry", "text/plain");
    });
    // Succeeds with nothing in it, which the caller cannot tell from a failure.
    server.Get("/empty", [](const httplib::Request&, httplib::Response&) {});
    server.Get("/slow", [](const httplib::Request&, httplib::Response& response) {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        response.set_content("late", "text/plain");
    });
    // The file exists, so an empty answer means that its address was refused, not that the file
    // was missing.
    writeFile(folder / "secret", "secret");
    for (const std::string& wrong :
         {address + "/broken", address + "/missing", address + "/empty", address + "/slow",
          std::string("http://127.0.0.1:1/"), "file://" + (folder / "secret").string(), std::string()}) {
        // The limit of 0.1 seconds runs out before /slow answers after 0.3.
        engine().http.get(wrong, note, 0.1);
        EXPECT_EQ(reply(), "") << wrong;
    }
    EXPECT_FALSE(engine().http.busy());

    engine().later([&] { engine().http.get("no address", note); });
    steps(1);
    EXPECT_EQ(reply(), ""); // not in the step that asked, though it was clear at once
}

TEST_F(HttpTest, AfterAnErrorRequestsStillLeaveButNobodyIsCalledBack) {
    // Atomic because the server's handlers count on another thread than the one that steps the
    // engine.
    std::atomic<int> arrived = 0;
    server.Post("/log", [&](const httplib::Request&, httplib::Response& response) {
        ++arrived;
        response.set_content("ok", "text/plain");
    });
    // The error handler posts a request of its own, so the server should see two: "before",
    // already under way when guard() meets the exception, and "exit".
    engine().onError(
        [&](const std::string&, const std::string&) { engine().http.post(address + "/log", "exit", note); });
    engine().http.post(address + "/log", "before", note);
    engine().guard([] { throw std::runtime_error("broken"); });
    EXPECT_TRUE(wait([&] { return arrived == 2; }));
    steps(10);
    EXPECT_TRUE(replies.empty());
}

TEST_F(HttpTest, PicturesBecomeFilesNamedByADigest) {
    // Four zero bytes for each pixel: a side of 2000 makes 16,000,000 bytes that pack into a small
    // file.
    const auto square = [](int side) {
        return encodePng({side, side, std::vector<uint8_t>(size_t(side * side) * 4)});
    };
    const std::string png = square(4);
    const auto serve = [&](const char* path, const std::string& content) {
        // The content is copied into the handler, which runs long after serve() has returned.
        server.Get(path, [content](const httplib::Request&, httplib::Response& response) {
            response.set_content(content, "image/png");
        });
    };
    serve("/a.png", png);
    serve("/huge.png", png + std::string(5'000'000, '.'));
    serve("/large.png", square(2000)); // few bytes, much memory
    serve("/page", "<html>");

    engine().http.getPicture(address + "/a.png?../../name", note);
    const std::string file = reply();
    EXPECT_EQ(readFile(file), png);
    // The digest covers the whole address with its query, so the ../ in it has no say in where the
    // file lands.
    EXPECT_EQ(std::filesystem::path(file).filename(), sha256(address + "/a.png?../../name"));

    writeFile(folder / "local.png", png);
    for (const std::string& wrong :
         {address + "/huge.png", address + "/large.png", address + "/page", address + "/a.png\r\nX: y",
          "file://" + (folder / "local.png").string()}) {
        engine().http.getPicture(wrong, note);
        EXPECT_EQ(reply(), "") << wrong;
    }
}
