#pragma once

#include "base/Signal.h"

#include <vector>

namespace Dodi {

/// Tells, once, that its owner has everything that it needs to be shown.
class ReadyMarker {
public:
    bool IsLoaded() const { return isLoaded; }
    void SetReady() {
        if (!std::exchange(isLoaded, true)) loaded.Raise();
    }
    /// At once when it is ready already.
    Base::Connection WhenLoaded(std::function<void()> call) {
        if (!isLoaded) return loaded.SubscribeOnce(std::move(call));
        call();
        return {};
    }

private:
    bool isLoaded = false;
    Base::Signal<> loaded;
};

/// Waits for many of them.
class ReadyMarkerController {
public:
    void WaitWhenAllLoaded(const std::vector<ReadyMarker*>& markers, std::function<void()> onLoaded) {
        missing = markers.size() + 1; // one for this call, so that it ends last
        const auto count = [this, onLoaded = std::move(onLoaded)] {
            if (--missing == 0) onLoaded();
        };
        connections.Clear();
        for (ReadyMarker* marker : markers) connections += marker->WhenLoaded(count);
        count();
    }

private:
    std::size_t missing = 0;
    Base::Connections connections;
};

} // namespace Dodi
