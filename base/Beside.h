#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <utility>

namespace Base {

/// Begins now, in a thread of its own.
void RunBeside(std::function<void()> work);

/// Something that takes a while to make. Whoever will want it begins early: it is made beside all else, of things that
/// have to stay as they are until then. The last copy waits for the end before it goes.
template <class T>
class Beside {
public:
    Beside() = default;
    explicit Beside(std::function<T()> make) {
        const auto task = std::make_shared<std::packaged_task<T()>>(
            [make = std::move(make)]() mutable { return std::exchange(make, nullptr)(); }); // it goes before the end
        made = std::make_shared<Made>(task->get_future());
        RunBeside([task] { (*task)(); });
    }

    bool HasBegun() const { return made != nullptr; }
    bool IsReady() const { return made && made->result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    /// Waits where it has to.
    decltype(auto) Get() const { return made->result.get(); }

private:
    struct Made {
        explicit Made(std::future<T> future) : result(std::move(future)) {}
        ~Made() { result.wait(); }
        const std::shared_future<T> result;
    };
    std::shared_ptr<const Made> made;
};

} // namespace Base
