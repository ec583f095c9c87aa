#pragma once
#include "base/Std.h"

#include <filesystem>

/// Requests that run beside the game. Each is answered exactly once, in a later step, also while the director
/// is paused. Time-out, no network, a status other than 2xx and an empty body all answer an empty text.
class Http {
public:
    using Done = std::function<void(const std::string& reply)>;

    Http();
    ~Http();

    /// An address without a scheme means "http://". Bodies and replies pass byte for byte and are never
    /// logged.
    void post(const std::string& address, const std::string& body, Done done, double timeout = 10);
    void get(const std::string& address, Done done, double timeout = 10);

    /// Fetches a picture, http and https only, of limited size, and answers the name of a file from which a
    /// sprite can be made, or an empty text.
    void getPicture(const std::string& address, Done done);

    /// Fetches a large file as long as a kilobyte a second arrives, and answers its name, or an empty text.
    /// What is there already of an earlier try is not fetched again. `progress` hears the percentage.
    void download(const std::string& address, const std::filesystem::path& file,
                  std::function<void(double percent)> progress, Done done);

    /// Gives up what is on its way from this address; it is not answered any more.
    void stop(const std::string& address);

    /// Whether anything is still on its way.
    bool busy() const { return !mRequests.empty(); }

    /// Lets requests go out and replies come in. The engine calls it at every tick, and after the program has
    /// halted too.
    void transfer();
    /// Calls back for what has arrived.
    void answer();

private:
    struct Request;
    void start(std::unique_ptr<Request> request);

    void* mTransfers = nullptr; ///< made for the first request
    std::vector<std::unique_ptr<Request>> mRequests;
};
