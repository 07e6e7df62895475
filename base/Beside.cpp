#include "base/Beside.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <new>
#include <pthread.h>
#include <thread>
#include <utility>

namespace Base {

namespace {

/// Thread pool of RunBeside(). Never lets work wait for a free thread, since running work may wait for the new one: if
/// all threads are busy, another thread is made. Idle threads beyond the number of cores end. Making a thread takes a
/// while, so a separate thread (`maker`) does it.
class Threads {
public:
    ~Threads() {
        std::unique_lock lock(mutex);
        isOver = true;
        came.notify_all();
        lacking.notify_one();
        left.wait(lock, [this] { return waiting.empty() && !count; });
    }

    void Run(std::function<void()> work) {
        std::unique_lock lock(mutex);
        if (isOver) {
            lock.unlock();
            return work();
        }
        waiting.push_back(std::move(work));
        if (!maker.joinable()) maker = std::jthread([this] { MakeThem(); });
        waiting.size() > idle ? lacking.notify_one() : came.notify_one();
    }

private:
    void MakeThem() {
        std::unique_lock lock(mutex);
        while (true) {
            lacking.wait(lock, [this] { return isOver || waiting.size() > idle; });
            if (waiting.size() <= idle) return;
            ++count;
            ++idle;
            lock.unlock();
            std::thread([this] { Serve(); }).detach();
            lock.lock();
        }
    }
    void Serve() {
        std::unique_lock lock(mutex);
        while (true) {
            came.wait(lock, [this] { return isOver || !waiting.empty() || idle > cores; });
            --idle;
            if (waiting.empty()) break;
            auto work = std::move(waiting.front());
            waiting.pop_front();
            lock.unlock();
            std::exchange(work, nullptr)();
            lock.lock();
            ++idle;
        }
        --count;
        left.notify_all();
    }

    std::mutex mutex;
    std::condition_variable came, lacking, left;
    std::deque<std::function<void()>> waiting;
    const std::size_t cores = std::thread::hardware_concurrency();
    std::size_t count = 0, idle = 0;
    bool isOver = false;
    std::jthread maker; // last member: its thread uses all others
};

} // namespace

void RunBeside(std::function<void()> work) {
    static Threads threads;
    // fork() copies none of the threads, so the child process needs a new pool.
    static const int forked = pthread_atfork(nullptr, nullptr, [] { new (&threads) Threads; });
    static_cast<void>(forked);
    threads.Run(std::move(work));
}

} // namespace Base
