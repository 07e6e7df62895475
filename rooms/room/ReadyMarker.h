#pragma once

#include "base/Signal.h"

#include <set>
#include <vector>

namespace Dodi {

/// Tells that its owner has everything that it needs to be shown, and again each time when it has got something new.
class ReadyMarker {
public:
    bool IsLoaded() const { return isLoaded; }
    void SetReady() {
        isLoaded = true;
        loaded.Raise();
    }
    /// When it is ready already, everybody is told at once.
    Base::Connection WhenLoaded(std::function<void()> call) {
        Base::Connection own = loaded.Subscribe(std::move(call));
        if (isLoaded) loaded.Raise();
        return own;
    }

private:
    bool isLoaded = false;
    Base::Signal<> loaded;
};

/// Waits for many of them, and tells once.
class ReadyMarkerController {
public:
    void WaitWhenAllLoaded(const std::vector<ReadyMarker*>& markers, std::function<void()> onLoaded) {
        missing = {markers.begin(), markers.end()};
        missing.insert(nullptr); // for this call, so that it ends last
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
