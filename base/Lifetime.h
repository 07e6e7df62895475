#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace Base {

/// Makes callbacks safe that may be called after their owner is destroyed. Must be the owner's last member, so that it
/// is destroyed first.
class Lifetime {
public:
    Lifetime() = default;
    Lifetime(const Lifetime&) = delete;

    /// Wraps `f`: the result calls `f` while the owner lives, and afterwards returns a default value.
    template <class F>
    auto Guard(F f) const {
        return [owner = std::weak_ptr(mark), f = std::move(f)]<class... Args>(Args&&... args) {
            using Result = std::invoke_result_t<const F&, Args...>;
            return owner.expired() ? Result() : f(std::forward<Args>(args)...);
        };
    }

private:
    const std::shared_ptr<const bool> mark = std::make_shared<bool>();
};

} // namespace Base
