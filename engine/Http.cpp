/*
 * Sends web requests through curl without a thread of its own. The public calls build a Request
 * and start it; transfer moves the bytes along and notes which requests have ended, and answer
 * then calls back and reports progress. Both have to be called again and again, or nothing
 * arrives. A failed request is answered with an empty reply.
 */
#include "engine/Http.h"

#include "base/Digest.h"
#include "base/Log.h"
#include "engine/Engine.h"

#include <curl/curl.h>
#include <fstream>

namespace fs = std::filesystem;

namespace {
constexpr size_t MEGABYTE = 1 << 20;

/// Whether it is a picture that costs little to show.
bool isSmallPicture(std::string_view bytes) {
    // Bytes that are no readable picture count as not small.
    const auto size = pictureSize(bytes);
    return size && std::max(size->first, size->second) <= 1024;
}

/// Writes a picture to a file of its own. Addresses come from strangers, so they never become names of files.
std::string keepPicture(const std::string& address, const std::string& bytes) {
    try {
        const auto file = engine().files.createFolder("pictures") / sha256(address);
        writeFile(file, bytes);
        return file;
    } catch (const std::exception& error) {
        logLine("picture not kept", error.what());
        // Looks to the caller like a failed request.
        return "";
    }
}
}

struct Http::Request {
    CURL* const handle = curl_easy_init();
    const std::string address;
    Done done;
    size_t limit;
    std::string body = {}, reply = {};
    bool arrived = false;

    fs::path file = {}; ///< of a download, which goes there and not into the reply
    std::ofstream out = {};
    size_t loaded = 0; ///< into the file, `before` of it by earlier requests
    size_t before = 0;
    std::function<void(double)> progress = {};
    double percent = 0;

    Request(const std::string& from, Done whenDone, double timeout, size_t mostBytes = 64 * MEGABYTE)
        : address(from), done(std::move(whenDone)), limit(mostBytes) {
        curl_easy_setopt(handle, CURLOPT_URL, address.c_str());
        curl_easy_setopt(handle, CURLOPT_DEFAULT_PROTOCOL, "http");
        // Other schemes that curl knows, such as file, are refused.
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        // Seconds to milliseconds; 0 sets no limit, which download relies on.
        curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, long(timeout * 1000));
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        // curl keeps this address, here and for the writing, so a Request must not move; it lives
        // behind a unique_ptr.
        curl_easy_setopt(handle, CURLOPT_PRIVATE, this);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, take);
    }
    ~Request() { curl_easy_cleanup(handle); }

    static size_t take(const char* bytes, size_t, size_t count, void* self) {
        auto& request = *static_cast<Request*>(self);
        // The limit counts the earlier part of a download too. Reaching it exactly is still
        // allowed.
        if (request.reply.size() + request.loaded + count > request.limit) return 0; // ends the transfer
        if (request.file.empty()) {
            request.reply.append(bytes, count);
        } else {
            // Fails as well when the file could not be opened, which ends the download at its
            // first bytes.
            if (!request.out.write(bytes, std::streamsize(count))) return 0;
            request.loaded += count;
        }
        return count;
    }

    void finish(CURLcode result) {
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        // Comes first because it may correct both the result and the status, by which the reply is
        // then kept or cleared.
        if (!file.empty()) keepFile(result, status);
        if (result != CURLE_OK || status / 100 != 2) reply.clear();
        arrived = true;
    }

    /// What has come of a file stays for the next request, but not what came in its place.
    void keepFile(CURLcode& result, long& status) {
        constexpr long NOTHING_LEFT = 416;
        // The server has nothing after the bytes that are here, so an earlier request had already
        // fetched the whole file.
        if (result == CURLE_OK && status == NOTHING_LEFT && before > 0) status = 200;
        // Closing writes out what is still buffered, so a full disk may show only now.
        out.close();
        if (!out && result == CURLE_OK) result = CURLE_WRITE_ERROR;
        std::error_code ignored;
        // An error page would have been appended to the file, and a server that cannot resume
        // makes the part useless. After a broken connection the part stays.
        if (result == CURLE_RANGE_ERROR || (status && status / 100 != 2)) fs::remove(file, ignored);
        reply = file;
    }
};

Http::Http() = default;

Http::~Http() {
    // curl wants its handles taken out and freed before the multi handle goes. Requests still open
    // get no callback.
    for (const auto& request : mRequests) curl_multi_remove_handle(mTransfers, request->handle);
    mRequests.clear();
    curl_multi_cleanup(mTransfers);
}

void Http::start(std::unique_ptr<Request> request) {
    if (!mTransfers) mTransfers = curl_multi_init();
    curl_multi_add_handle(mTransfers, request->handle);
    mRequests.push_back(std::move(request));
    int running = 0;
    curl_multi_perform(mTransfers, &running); // it leaves at once
}

void Http::get(const std::string& address, Done done, double timeout) {
    start(std::make_unique<Request>(address, std::move(done), timeout));
}

void Http::post(const std::string& address, const std::string& body, Done done, double timeout) {
    auto request = std::make_unique<Request>(address, std::move(done), timeout);
    request->body = body;
    curl_easy_setopt(request->handle, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
    // curl does not copy the body, so it has to live in the request. Its size is set apart, so
    // zero bytes within it are sent too.
    curl_easy_setopt(request->handle, CURLOPT_POSTFIELDS, request->body.data());
    start(std::move(request));
}

void Http::getPicture(const std::string& address, Done done) {
    // Unsigned, or the bytes of characters beyond ASCII could be negative and pass for control
    // characters.
    const auto isControl = [](char c) { return uint8_t(c) < ' ' || c == '\x7F'; };
    if (std::any_of(address.begin(), address.end(), isControl))
        return engine().later([done = std::move(done)] { done(""); });

    const auto keep = [address, done = std::move(done)](const std::string& bytes) {
        // The caller gets the path of the kept file, not the bytes.
        done(isSmallPicture(bytes) ? keepPicture(address, bytes) : "");
    };
    start(std::make_unique<Request>(address, keep, 10, 4 * MEGABYTE));
}

void Http::download(const std::string& address, const fs::path& file, std::function<void(double)> progress,
                    Done done) {
    // No limit on the whole time, as a large file may take long. Instead it ends if connecting
    // takes over 3 seconds or it stays below 1000 bytes a second for 10 seconds.
    auto request = std::make_unique<Request>(address, std::move(done), 0, 1024 * MEGABYTE);
    request->progress = std::move(progress);
    request->file = file;
    // Appending keeps the earlier part and creates a missing file, whose size is then 0.
    request->out.open(file, std::ios::binary | std::ios::app);
    std::error_code missing;
    const auto size = fs::file_size(file, missing);
    if (!missing) request->loaded = request->before = size;
    curl_easy_setopt(request->handle, CURLOPT_RESUME_FROM_LARGE, curl_off_t(request->before));
    curl_easy_setopt(request->handle, CURLOPT_CONNECTTIMEOUT, 3L);
    curl_easy_setopt(request->handle, CURLOPT_LOW_SPEED_LIMIT, 1000L);
    curl_easy_setopt(request->handle, CURLOPT_LOW_SPEED_TIME, 10L);
    start(std::move(request));
}

void Http::stop(const std::string& address) {
    // Ends every request to this address without a callback. Those that answer is just working
    // through have left the list and are still called.
    std::erase_if(mRequests, [&](const auto& request) {
        const bool stops = request->address == address;
        if (stops && !request->arrived) curl_multi_remove_handle(mTransfers, request->handle);
        return stops;
    });
}

void Http::transfer() {
    if (!busy()) return;
    int count = 0;
    curl_multi_perform(mTransfers, &count);
    while (const CURLMsg* message = curl_multi_info_read(mTransfers, &count)) {
        Request* request = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
        // Before the handle is removed, as the message is not valid after that. The request stays
        // in the list until answer takes it.
        request->finish(message->data.result);
        curl_multi_remove_handle(mTransfers, request->handle);
    }
}

void Http::answer() {
    // Callbacks may send new requests.
    std::vector<std::unique_ptr<Request>> arrived;
    // Moved out first, so that callbacks can start or stop requests without disturbing this loop.
    for (auto& request : mRequests)
        if (request->arrived) arrived.push_back(std::move(request));
    std::erase(mRequests, nullptr);
    for (const auto& request : arrived) request->done(request->reply);

    // By index, since a progress callback may start a request and make the list grow.
    for (size_t i = 0; i < mRequests.size(); ++i) {
        Request& request = *mRequests[i];
        curl_off_t whole = 0;
        if (!request.progress || curl_easy_getinfo(request.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &whole)
            || whole <= 0)
            continue;
        // The length is that of the rest: with 300 bytes from before, 700 to come and 650 in the
        // file, it is 65 percent.
        const double percent = 100. * double(request.loaded) / double(request.before + size_t(whole));
        // Told only when it rises. An ended download has left the list, so 100 may never be
        // reported.
        if (percent > std::exchange(request.percent, percent)) request.progress(percent);
    }
}
