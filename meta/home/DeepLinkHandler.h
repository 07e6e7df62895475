#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <string>

namespace Dodi {

class MainManager;

/// Opens the event or screen that a link names, such as "…?open=pinata". A link that has started the game waits until
/// the player has been greeted at home. Later ones are only followed if the player is at home and nothing else is going
/// on.
class DeepLinkHandler final {
public:
    explicit DeepLinkHandler(MainManager& game);

private:
    void OnLinkOpened(const std::string& link);
    /// Returns true if the player is at home and nothing else is going on.
    bool IsHomeIdle() const;
    void Start(bool triesOnce);
    /// Opens the target. If that isn't possible yet, it is tried again for a few seconds, unless `triesOnce` is set.
    Engine::Routine Perform(bool triesOnce);
    /// Returns true if the target was opened.
    bool TryOpen() const;
    bool TryPressWidget() const;

    MainManager& game;
    std::string target; // value of "open" in the link; empty = nothing to open
    Engine::OwnRoutine performing;
    Base::Connections events;
};

} // namespace Dodi
