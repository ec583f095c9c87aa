#include "art/Baker.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Json.h"

#include <mutex>
#include <thread>

Baker::Baker(std::filesystem::path memory) : mMemory(std::move(memory)) {
    if (const auto known = parseJson(readFile(mMemory).value_or(""))) mDone = known->get<decltype(mDone)>();
}

void Baker::add(const std::filesystem::path& file, const std::string& content, std::function<void()> make) {
    mAsked.insert(file);
    const std::string digest = sha256(content);
    const auto done = mDone.find(file);
    if (done == mDone.end() || done->second != digest || !std::filesystem::exists(file))
        mJobs.push_back({file, digest, std::move(make)});
}

void Baker::run() {
    std::mutex mutex;
    size_t next = 0;
    std::string error;
    const auto work = [&] {
        std::unique_lock lock(mutex);
        while (next < mJobs.size()) {
            Job& job = mJobs[next++];
            lock.unlock();
            std::string problem;
            try {
                std::filesystem::create_directories(std::filesystem::path(job.file).parent_path());
                job.make();
            } catch (const std::exception& thrown) { problem = text(job.file, ": ", thrown.what()); }
            lock.lock();
            if (problem.empty())
                mDone[job.file] = job.digest;
            else if (error.empty())
                error = problem;
        }
    };
    std::vector<std::thread> threads;
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) threads.emplace_back(work);
    work();
    for (std::thread& thread : threads) thread.join();
    if (!mJobs.empty()) writeFile(mMemory, Json(mDone).dump(1));
    mJobs.clear();
    if (!error.empty()) throw std::runtime_error(error);
}

void Baker::removeOthers() {
    const auto remove = [&](const std::filesystem::path& file) {
        // A copied folder still remembers the files of the one it comes from.
        const bool own = file.string().starts_with(mMemory.parent_path().string() + "/");
        if (own && !mAsked.contains(file)) std::filesystem::remove(file);
    };
    const size_t gone = std::erase_if(mDone, [&](const auto& done) {
        if (mAsked.contains(done.first)) return false;
        const std::filesystem::path file = done.first;
        remove(file);
        if (file.extension() == ".plist") remove(std::filesystem::path(file).replace_extension(".pngs"));
        return true;
    });
    if (gone) writeFile(mMemory, Json(mDone).dump(1));
}
