#include "tests/server/Fixture.h"

#include <netinet/in.h>
#include <sys/socket.h>

using testing::HasSubstr;

namespace {
/// Sends whatever it likes.
class Stranger {
public:
    explicit Stranger(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(uint16_t(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const timeval patience{60, 0};
        setsockopt(mSocket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        connect(mSocket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    ~Stranger() { close(mSocket); }
    Stranger(const Stranger&) = delete;

    bool send(std::string_view text) {
        return ::send(mSocket, text.data(), text.size(), MSG_NOSIGNAL) == ssize_t(text.size());
    }
    /// All that comes until the server closes; ends with "..." if it never does.
    std::string hear() {
        std::string all;
        std::array<char, 4096> part;
        for (;;) {
            const ssize_t size = recv(mSocket, part.data(), part.size(), 0);
            if (size <= 0) return size < 0 && errno == EAGAIN ? all + "..." : all;
            all.append(part.data(), size_t(size));
        }
    }

private:
    const int mSocket = socket(AF_INET, SOCK_STREAM, 0);
};
}

/// None of them sends the end: the server has to decide before.
TEST_F(ServerTest, EndlessRequestsAreRefusedAtOnce) {
    const std::string post = "POST /login HTTP/1.1\r\n", megabyte(1 << 20, 'a');
    const std::vector<std::pair<const char*, std::string>> cases{
        {"chunks", post + "Transfer-Encoding: chunked\r\n\r\n100000\r\n"},
        {"packed", post + "Content-Encoding: br\r\nContent-Length: 5000\r\n\r\n"},
        {"ranges", post + "range: bytes=0-,0-,0-\r\nContent-Length: 5000\r\n\r\n"},
        {"long body", post + "Content-Length: 65537\r\n\r\n"},
        {"negative body", post + "Content-Length: -1\r\n\r\n"},
        {"body without a length", post + "\r\n" + megabyte},
        {"endless line", post + "Host: " + megabyte},
        {"endless headers", post +
                                [] {
                                    std::string all;
                                    for (int i = 0; i < 1000; ++i) all += "A: 1234567890\r\n";
                                    return all;
                                }()},
        {"another protocol", "\x16\x03\x01\x02\r\n\r\n"},
    };
    for (const auto& [what, text] : cases) {
        Stranger stranger(port());
        EXPECT_TRUE(stranger.send(text)) << what;
        EXPECT_THAT(stranger.hear(), testing::MatchesRegex("(.|\r|\n)*\"error\":\"Hint[a-zA-Z]+\"}")) << what;
    }
}

TEST_F(ServerTest, RequestsArriveInPiecesOrTogether) {
    Stranger stranger(port());
    const std::string ask = "POST /get_mail HTTP/1.1\r\nContent-Length: 12\r\n\r\nsession_id=0";
    for (const char letter : ask) ASSERT_TRUE(stranger.send({&letter, 1}));
    stranger.send(ask + ask + "POST /get_mail HTTP/1.0\r\n\r\n");
    const std::string replies = stranger.hear();
    int count = 0;
    for (size_t at = 0; (at = replies.find("HintReLogin", at)) != replies.npos; ++at) ++count;
    EXPECT_EQ(count, 4) << replies;
}

/// One address may hold three connections: its oldest one makes room, whatever it is busy with.
TEST_F(ServerTest, NobodyKeepsOthersOut) {
    restart({{"connectionsPerAddress", 3}});
    std::deque<Stranger> strangers;
    for (int i = 0; i < 3; ++i) {
        strangers.emplace_back(port());
        strangers.back().send("POST /login HTTP/1.1\r\nContent-Length: 500\r\n\r\na");
    }
    EXPECT_EQ(newPlayer().session.size(), 32u);
    EXPECT_EQ(strangers[0].hear(), "");
}

/// A byte now and then does not make the time for a request longer.
TEST_F(ServerTest, SlowRequestsHaveAnEnd) {
    restart({{"requestSeconds", 1}});
    Stranger stranger(port());
    stranger.send("POST /login HTTP/1.1\r\nContent-Length: 200\r\n\r\n");
    for (int sent = 0; sent < 200 && stranger.send("a"); ++sent)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(stranger.hear(), "");
}
