#include "base/BackgroundResult.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <new>
#include <pthread.h>
#include <thread>
#include <utility>

namespace Base {

namespace {

/// Thread pool of RunInBackground(). Never lets work wait for a free thread, since running work may wait for the new
/// one: if all threads are busy, another thread is made. Idle threads beyond the number of cores end. Making a thread
/// takes a while, so a separate thread (`maker`) does it.
class ThreadPool {
public:
    ~ThreadPool() {
        std::unique_lock lock(mutex);
        isStopping = true;
        workAdded.notify_all();
        threadNeeded.notify_one();
        threadEnded.wait(lock, [this] { return queue.empty() && !threadCount; });
    }

    void Run(std::function<void()> work) {
        std::unique_lock lock(mutex);
        if (isStopping) { // the program is ending
            lock.unlock();
            return work();
        }
        queue.push_back(std::move(work));
        if (!maker.joinable()) maker = std::jthread([this] { MakeThreads(); });
        if (queue.size() > idleCount)
            threadNeeded.notify_one();
        else
            workAdded.notify_one();
    }

private:
    void MakeThreads() {
        std::unique_lock lock(mutex);
        while (true) {
            threadNeeded.wait(lock, [this] { return isStopping || queue.size() > idleCount; });
            if (queue.size() <= idleCount) return;
            ++threadCount;
            ++idleCount;
            lock.unlock();
            std::thread([this] { RunWork(); }).detach();
            lock.lock();
        }
    }
    void RunWork() {
        std::unique_lock lock(mutex);
        while (true) {
            workAdded.wait(lock, [this] { return isStopping || !queue.empty() || idleCount > coreCount; });
            --idleCount;
            if (queue.empty()) break;
            auto work = std::move(queue.front());
            queue.pop_front();
            lock.unlock();
            std::exchange(work, nullptr)();
            lock.lock();
            ++idleCount;
        }
        --threadCount;
        threadEnded.notify_all();
    }

    std::mutex mutex;
    std::condition_variable workAdded, threadNeeded, threadEnded;
    std::deque<std::function<void()>> queue;
    const std::size_t coreCount = std::thread::hardware_concurrency();
    std::size_t threadCount = 0, idleCount = 0;
    bool isStopping = false;
    std::jthread maker; // last member: its thread uses all others
};

} // namespace

void RunInBackground(std::function<void()> work) {
    static ThreadPool threads;
    // fork() copies none of the threads, so the child process needs a new pool.
    static const int forked = pthread_atfork(nullptr, nullptr, [] { new (&threads) ThreadPool; });
    static_cast<void>(forked);
    threads.Run(std::move(work));
}

} // namespace Base
