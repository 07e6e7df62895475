#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <utility>

namespace Base {

/// Starts `work` immediately on another thread.
void RunInBackground(std::function<void()> work);

/// Result that another thread computes, for values that take long to make. The computation begins in the constructor,
/// and what `make` refers to must not change until it has ended. Copies share the result. The destructor of the last
/// copy waits for the end of the computation.
template <class T>
class BackgroundResult {
public:
    BackgroundResult() = default;
    explicit BackgroundResult(std::function<T()> make) {
        // `make` is destroyed before the result is ready.
        const auto task = std::make_shared<std::packaged_task<T()>>(
            [make = std::move(make)]() mutable { return std::exchange(make, nullptr)(); });
        computation = std::make_shared<Computation>(task->get_future());
        RunInBackground([task] { (*task)(); });
    }

    bool HasBegun() const { return computation != nullptr; }
    bool IsReady() const {
        return computation && computation->result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    /// Waits until the result is ready. Throws what `make` has thrown.
    decltype(auto) Get() const { return computation->result.get(); }

private:
    struct Computation {
        explicit Computation(std::future<T> future) : result(std::move(future)) {}
        ~Computation() { result.wait(); }
        const std::shared_future<T> result;
    };
    std::shared_ptr<const Computation> computation; // null: not begun
};

} // namespace Base
