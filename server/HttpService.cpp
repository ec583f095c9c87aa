#include "server/HttpService.h"

#include "base/Text.h"
#include "server/Answer.h"
#include "server/Server.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/resource.h>
#include <unistd.h>

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace {
/// The longest thing that the game sends is the sale of a full bag: 12 bytes for each piece.
constexpr size_t LONGEST_PATH = 40, LONGEST_HEAD = 8 << 10, LONGEST_BODY = 64 << 10;
constexpr auto IDLE_TIME = 5s; ///< until a connection without a request is closed
constexpr uint64_t LISTENER = 0, WAKE = 1;

/// What a request says before its body.
struct Head {
    std::string endpoint;
    size_t body = 0;   ///< bytes
    bool last = false; ///< the client wants no other on this connection
};

bool isSame(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b,
                              [](char x, char y) { return tolower(uint8_t(x)) == tolower(uint8_t(y)); });
}

/// Whether an endpoint could have this address. Any other would stand in the log as it came.
bool isAddress(std::string_view path) {
    return path.starts_with('/') && path.size() <= LONGEST_PATH
           && std::ranges::all_of(path.substr(1), [](char c) { return c == '_' || (c >= 'a' && c <= 'z'); });
}

/// Nothing for what the game never sends. Bodies that are packed or come in chunks would have no end that can
/// be seen here, and a range asks for parts of a reply over and over.
std::optional<Head> readHead(std::string_view text) {
    const std::vector<std::string> lines = splitAll(text, '\n');
    const std::vector<std::string> request = splitAll(lines[0], ' ');
    if (request.size() != 3 || request[0] != "POST" || !isAddress(request[1])) return {};
    Head head{request[1].substr(1)};
    head.last = !request[2].starts_with("HTTP/1.1");
    for (std::string_view line : std::span(lines).subspan(1)) {
        const size_t colon = line.find(':');
        if (colon == line.npos) return {};
        const std::string_view name = line.substr(0, colon);
        line.remove_prefix(std::min(line.size(), line.find_first_not_of(" \t", colon + 1)));
        const std::string_view value = line.substr(0, line.find_last_not_of(" \t\r") + 1);
        if (isSame(name, "Content-Encoding") || isSame(name, "Transfer-Encoding") || isSame(name, "Range"))
            return {};
        if (isSame(name, "Connection")) head.last |= isSame(value, "close");
        if (!isSame(name, "Content-Length")) continue;
        const auto [end, error] = std::from_chars(value.begin(), value.end(), head.body);
        if (error != std::errc() || end != value.end() || head.body > LONGEST_BODY) return {};
    }
    return head;
}

/// Who stands behind an address. A customer of a provider has many of the new ones, which begin alike.
std::string ownerOf(const sockaddr_storage& address) {
    const auto bytes = [](const void* from, size_t count) {
        return std::string(static_cast<const char*>(from), count);
    };
    if (address.ss_family == AF_INET)
        return bytes(&reinterpret_cast<const sockaddr_in&>(address).sin_addr, 4);
    const in6_addr& number = reinterpret_cast<const sockaddr_in6&>(address).sin6_addr;
    return IN6_IS_ADDR_V4MAPPED(&number) ? bytes(&number.s6_addr[12], 4) : bytes(&number, 8);
}

int openPort(const Settings& settings) {
    if (settings.port != uint16_t(settings.port)) return -1; // else it would be another one
    addrinfo* found = nullptr;
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    if (getaddrinfo(settings.listen.c_str(), text(settings.port).c_str(), &wanted, &found) != 0) return -1;
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> address(found, freeaddrinfo);
    const int listener = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), yes = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    if (bind(listener, found->ai_addr, found->ai_addrlen) == 0 && listen(listener, SOMAXCONN) == 0)
        return listener;
    ::close(listener);
    return -1;
}

int portOf(int listener) {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.ss_family == AF_INET ? reinterpret_cast<sockaddr_in&>(address).sin_port
                                              : reinterpret_cast<sockaddr_in6&>(address).sin6_port);
}
}

struct HttpService::Connection {
    enum Step {
        Reads,  ///< a request
        Waits,  ///< for the answer of the server
        Writes, ///< the answer
        Drains, ///< what is still on its way after a refusal, or the client would never see that
    };
    const int socket;
    const std::string owner;
    steady_clock::time_point end = steady_clock::now() + IDLE_TIME; ///< of this step
    Step step = Reads;
    std::string input{}, output{};
    std::optional<Head> head{}; ///< of the request that arrives
    bool last = false;          ///< nothing is read after this answer
};

HttpService::HttpService(const Settings& settings)
    : mMost(size_t(settings.connections)), mMostOfOne(size_t(settings.connectionsPerAddress)),
      mRequestTime(settings.requestSeconds) {
    mListener = openPort(settings);
    if (mListener < 0)
        throw std::runtime_error(text("cannot listen on ", settings.listen, ":", settings.port));
    mPort = portOf(mListener);
    // Programs may open only 1024 files unless they ask for more.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = std::max(files.rlim_cur, std::min<rlim_t>(files.rlim_max, mMost + 100));
    setrlimit(RLIMIT_NOFILE, &files);

    mEvents = epoll_create1(EPOLL_CLOEXEC);
    mWake = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    for (const auto& [file, number] : {std::pair(mListener, LISTENER), {mWake, WAKE}}) {
        epoll_event event{.events = EPOLLIN | EPOLLET, .data = {.u64 = number}};
        epoll_ctl(mEvents, EPOLL_CTL_ADD, file, &event);
    }
    mLast = WAKE;
}

HttpService::~HttpService() {
    for (const int file : {mListener, mEvents, mWake}) ::close(file);
}

void HttpService::stop() {
    mEnds = true;
    wake();
}

void HttpService::wake() { eventfd_write(mWake, 1); }

void HttpService::run(Server& server) {
    mServer = &server;
    auto nextLook = steady_clock::now();
    while (!mEnds || !mConnections.empty()) {
        std::array<epoll_event, 256> events;
        const int count = epoll_wait(mEvents, events.data(), int(events.size()), 1000);
        for (const epoll_event& event : std::span(events).first(size_t(std::max(count, 0)))) {
            const uint64_t number = event.data.u64;
            if (number == LISTENER) {
                accept();
            } else if (number == WAKE) {
                eventfd_t calls;
                eventfd_read(mWake, &calls);
                sendReplies();
            } else if (const auto found = mConnections.find(number); found != mConnections.end()) {
                if (!goOn(number, found->second)) close(number);
            }
        }
        if (!mEnds && steady_clock::now() < nextLook) continue;
        nextLook = steady_clock::now() + 1s;
        closeLate();
        accept(); // those for whom there was no file left
    }
}

void HttpService::accept() {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    while (!mEnds) {
        const int socket =
            accept4(mListener, reinterpret_cast<sockaddr*>(&address), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0 && errno != ECONNABORTED) return;
        if (socket < 0) continue;
        const int yes = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        const std::string owner = ownerOf(address);
        makeRoom(owner);
        mConnections.emplace(++mLast, Connection{socket, owner});
        // Reported once, and then again when goOn() has asked for it.
        epoll_event event{.events = EPOLLIN | EPOLLONESHOT, .data = {.u64 = mLast}};
        epoll_ctl(mEvents, EPOLL_CTL_ADD, socket, &event);
    }
}

/// The oldest connection goes. It is idle, or it belongs to somebody who keeps it to keep others out.
void HttpService::makeRoom(const std::string& owner) {
    const auto isHis = [&](const auto& each) { return each.second.owner == owner; };
    const bool hisOwn = size_t(std::ranges::count_if(mConnections, isHis)) >= mMostOfOne;
    if (!hisOwn && mConnections.size() < mMost) return;
    const auto oldest = std::ranges::find_if(mConnections, [&](const auto& each) {
        return each.second.step != Connection::Waits && (!hisOwn || isHis(each));
    });
    if (oldest != mConnections.end()) close(oldest->first);
}

void HttpService::closeLate() {
    const auto now = steady_clock::now();
    for (auto each = mConnections.begin(); each != mConnections.end();) {
        const auto& [number, connection] = *each++;
        const bool isBusy = connection.step == Connection::Waits || connection.step == Connection::Writes;
        if ((mEnds && !isBusy) || (connection.step != Connection::Waits && connection.end < now))
            close(number);
    }
}

void HttpService::sendReplies() {
    std::vector<Reply> replies;
    {
        std::lock_guard lock(mMutex);
        replies.swap(mReplies);
    }
    for (const auto& [number, text] : replies) {
        Connection& connection = mConnections.at(number); // nobody closes one that waits
        answer(connection, text);
        if (!goOn(number, connection)) close(number);
    }
}

bool HttpService::goOn(uint64_t number, Connection& connection) {
    thread_local std::array<char, 65536> buffer;
    if (connection.step == Connection::Reads || connection.step == Connection::Drains) {
        const ssize_t size = recv(connection.socket, buffer.data(), buffer.size(), 0);
        if (size == 0 || (size < 0 && errno != EAGAIN)) return false;
        if (size > 0 && connection.step == Connection::Reads) {
            if (connection.input.empty()) connection.end = steady_clock::now() + mRequestTime;
            connection.input.append(buffer.data(), size_t(size));
            readRequest(number, connection);
        }
    }
    while (connection.step == Connection::Writes) {
        std::string& output = connection.output;
        const ssize_t size = send(connection.socket, output.data(), output.size(), MSG_NOSIGNAL);
        if (size < 0 && errno != EAGAIN) return false;
        if (size < 0) break;
        output.erase(0, size_t(size));
        if (!output.empty()) continue;
        connection.step = connection.last ? Connection::Drains : Connection::Reads;
        connection.end = steady_clock::now() + (connection.input.empty() ? IDLE_TIME : mRequestTime);
        if (connection.last)
            shutdown(connection.socket, SHUT_WR);
        else
            readRequest(number, connection); // it may have come already
    }
    if (connection.step == Connection::Waits) return true;
    const uint32_t wanted = connection.step == Connection::Writes ? EPOLLOUT : EPOLLIN;
    epoll_event event{.events = wanted | EPOLLONESHOT, .data = {.u64 = number}};
    return epoll_ctl(mEvents, EPOLL_CTL_MOD, connection.socket, &event) == 0;
}

/// Passes the next request on to the server if it is whole.
void HttpService::readRequest(uint64_t number, Connection& connection) {
    std::string& input = connection.input;
    if (!connection.head) {
        const size_t end = input.find("\r\n\r\n");
        if (end == input.npos && input.size() <= LONGEST_HEAD) return;
        if (end <= LONGEST_HEAD) connection.head = readHead(std::string_view(input).substr(0, end));
        if (!connection.head) {
            input.clear();
            connection.last = true;
            return answer(connection, refuse("HintInvalidRequest").text);
        }
        input.erase(0, end + 4);
    }
    if (input.size() < connection.head->body) return;
    const Head head = *std::exchange(connection.head, {});
    std::string body = input.substr(0, head.body);
    input.erase(0, head.body);
    connection.last = head.last;
    connection.step = Connection::Waits;
    mServer->post(head.endpoint, std::move(body), [this, number](std::string reply) {
        std::lock_guard lock(mMutex);
        if (mReplies.empty()) wake();
        mReplies.push_back({number, std::move(reply)});
    });
}

void HttpService::answer(Connection& connection, const std::string& json) {
    connection.output =
        text("HTTP/1.1 200 OK\r\nContent-Type: application/json\r\nContent-Length: ", json.size(),
             connection.last ? "\r\nConnection: close" : "", "\r\n\r\n", json);
    connection.step = Connection::Writes;
    connection.end = steady_clock::now() + mRequestTime;
}

void HttpService::close(uint64_t number) {
    const auto found = mConnections.find(number);
    ::close(found->second.socket);
    mConnections.erase(found);
}
