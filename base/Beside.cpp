#include "base/Beside.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <new>
#include <pthread.h>
#include <thread>
#include <utility>
#include <vector>

namespace Base {

namespace {

/// As many as there has ever been to do at once. To make one takes a while, so that a thread of its own does it.
class Threads {
public:
    ~Threads() {
        const std::lock_guard lock(mutex);
        isOver = true;
        came.notify_all();
        lacking.notify_one();
    }

    void Run(std::function<void()> work) {
        const std::lock_guard lock(mutex);
        waiting.push_back(std::move(work));
        if (!maker.joinable()) maker = std::jthread([this] { MakeThem(); });
        waiting.size() > idle ? lacking.notify_one() : came.notify_one();
    }

private:
    void MakeThem() {
        std::vector<std::jthread> threads;
        std::unique_lock lock(mutex);
        while (true) {
            lacking.wait(lock, [this] { return isOver || waiting.size() > idle; });
            if (waiting.size() <= idle) return;
            ++idle;
            lock.unlock();
            threads.emplace_back([this] { Serve(); });
            lock.lock();
        }
    }
    void Serve() {
        std::unique_lock lock(mutex);
        while (true) {
            came.wait(lock, [this] { return isOver || !waiting.empty(); });
            if (waiting.empty()) return;
            --idle;
            auto work = std::move(waiting.front());
            waiting.pop_front();
            lock.unlock();
            std::exchange(work, nullptr)();
            lock.lock();
            ++idle;
        }
    }

    std::mutex mutex;
    std::condition_variable came, lacking;
    std::deque<std::function<void()>> waiting;
    std::size_t idle = 0;
    bool isOver = false;
    std::jthread maker; // last: it uses all else
};

} // namespace

void RunBeside(std::function<void()> work) {
    static Threads threads;
    static const int forked = pthread_atfork(nullptr, nullptr, [] { new (&threads) Threads; }); // it has none of them
    static_cast<void>(forked);
    threads.Run(std::move(work));
}

} // namespace Base
