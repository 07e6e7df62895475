#pragma once

#include "base/Signal.h"

#include <set>
#include <vector>

namespace Dodi {

/// Notifies subscribers when its owner has loaded everything that it needs to be shown, and again whenever the owner
/// has loaded something new.
class ReadyMarker {
public:
    bool IsLoaded() const { return isLoaded; }
    void SetReady() {
        isLoaded = true;
        loaded.Raise();
    }
    /// Calls `callback` at each SetReady(). If the owner is ready already, all subscribers are called at once, not only
    /// this one.
    Base::Connection WhenLoaded(std::function<void()> callback) {
        Base::Connection connection = loaded.Subscribe(std::move(callback));
        if (isLoaded) loaded.Raise();
        return connection;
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
        const auto markReady = [this, onLoaded = std::move(onLoaded)](const ReadyMarker* marker) {
            if (missing.erase(marker) > 0 && missing.empty()) onLoaded();
        };
        connections.Clear();
        for (ReadyMarker* marker : markers) connections += marker->WhenLoaded([=] { markReady(marker); });
        markReady(nullptr);
    }

private:
    std::set<const ReadyMarker*> missing;
    Base::Connections connections;
};

} // namespace Dodi
