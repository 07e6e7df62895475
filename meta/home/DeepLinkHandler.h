#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"

#include <string>

namespace Dodi {

class MainManager;

/// Brings players who have come by a link to where it leads: "…?open=pinata". They have to be at home, with nothing
/// else going on.
class DeepLinkHandler final {
public:
    explicit DeepLinkHandler(MainManager& game);

private:
    void Opened(const std::string& link);
    bool IsIdle() const;
    void Start(bool isInstantly);
    /// What isn't there yet is tried again, unless this is to happen at once.
    Engine::Routine Perform(bool isInstantly);
    /// Answers whether there is nothing left to do.
    bool TryOpen() const;
    bool TryPressWidget() const;

    MainManager& game;
    std::string target; // that is still to be opened
    Engine::OwnRoutine performing;
    Base::Connections events;
};

} // namespace Dodi
