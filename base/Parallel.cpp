/*
 * Shares the calls out among the calling thread and helpers through an atomic counter, and keeps
 * the first exception until all have finished.
 */
#include "base/Parallel.h"

#include "base/BackgroundResult.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace Base {

void InParallel(std::size_t count, const std::function<void(std::size_t)>& work, std::size_t threadCount,
                std::size_t chunkSize) {
    std::atomic<std::size_t> next = 0;
    std::mutex mutex;
    std::exception_ptr failure;
    const auto run = [&] {
        while (true) {
            // Claims a chunk that no other thread can get. With 10 calls in chunks of 4, threads
            // receive 0, 4 and 8; the next one gets 12 and stops.
            const std::size_t first = next.fetch_add(chunkSize);
            if (first >= count) return;
            try {
                for (std::size_t i = first; i < std::min(first + chunkSize, count); ++i) work(i);
            } catch (...) {
                // A failure skips the rest of its chunk only; later chunks still run.
                const std::lock_guard lock(mutex);
                if (!failure) failure = std::current_exception();
            }
        }
    };
    {
        std::vector<BackgroundResult<void>> helpers;
        if (!threadCount) threadCount = std::thread::hardware_concurrency();
        // Starts at 1 because the calling thread works too: 3 chunks need at most 2 helpers.
        for (std::size_t i = 1; i < std::min((count + chunkSize - 1) / chunkSize, threadCount); ++i)
            helpers.emplace_back(run);
        run();
    } // waits for the helpers
    if (failure) std::rethrow_exception(failure);
}

} // namespace Base
