#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace Dodi {

/// What follows when a window is closed. One that is only covered for a while, as by the profile of somebody in its
/// table, comes back: that is no end. Followed once, and not after the owner is gone.
class WindowEnd {
public:
    WindowEnd& operator=(std::function<void()> follow) {
        *next = std::move(follow);
        return *this;
    }
    /// For `FrameManager::Show`.
    std::function<void()> Closed() const {
        return [end = std::weak_ptr(next)] {
            const auto there = end.lock();
            if (const auto follow = there ? std::exchange(*there, {}) : std::function<void()>()) follow();
        };
    }

private:
    const std::shared_ptr<std::function<void()>> next = std::make_shared<std::function<void()>>();
};

} // namespace Dodi
