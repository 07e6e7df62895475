#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace Base {

/// For an owner whose callbacks may outlive it. Make it his last member: it ends first.
class Lifetime {
public:
    Lifetime() = default;
    Lifetime(const Lifetime&) = delete;

    /// Calls `f` as long as the owner lives, and answers with an empty value afterwards.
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
