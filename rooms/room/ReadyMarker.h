#pragma once

#include "base/Signal.h"

#include <set>
#include <vector>

namespace Dodi {

/// Tells others that its owner has loaded everything it needs to be shown, and again whenever the owner has loaded
/// something new.
class ReadyMarker {
public:
    bool IsLoaded() const { return isLoaded; }
    void SetReady() {
        isLoaded = true;
        loaded.Raise();
    }
    /// Calls `call` at each SetReady(). If the owner is ready already, all subscribers are called at once, not only
    /// this one.
    Base::Connection WhenLoaded(std::function<void()> call) {
        Base::Connection own = loaded.Subscribe(std::move(call));
        if (isLoaded) loaded.Raise();
        return own;
    }

private:
    bool isLoaded = false;
    Base::Signal<> loaded;
};

/// Waits until several markers are ready, and calls back once.
class ReadyMarkerController {
public:
    void WaitWhenAllLoaded(const std::vector<ReadyMarker*>& markers, std::function<void()> onLoaded) {
        missing = {markers.begin(), markers.end()};
        missing.insert(nullptr); // stands for this function: `onLoaded` must not be called before its end
        const auto isThere = [this, onLoaded = std::move(onLoaded)](const ReadyMarker* marker) {
            if (missing.erase(marker) > 0 && missing.empty()) onLoaded();
        };
        connections.Clear();
        for (ReadyMarker* marker : markers) connections += marker->WhenLoaded([=] { isThere(marker); });
        isThere(nullptr);
    }

private:
    std::set<const ReadyMarker*> missing;
    Base::Connections connections;
};

} // namespace Dodi
