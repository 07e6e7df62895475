#pragma once

#include "app/features/Hooks.h"
#include "app/player/Players.h"
#include "base/Lifetime.h"
#include "features/common/WindowEnd.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class MainManager;

/// What duels of all kinds need to show themselves.
class DuelScreens {
public:
    DuelScreens(const DuelScreens&) = delete;

protected:
    explicit DuelScreens(MainManager& game);
    ~DuelScreens() { turn(Shown::Nothing); }

    /// Frames stay when a game ends. They come back to nobody then.
    template <class Frame>
    void Open(FrameManager& layer, const char* name, std::function<void(Frame*)> fill,
              std::function<void()> onClosed = {}) const {
        layer.Show<Frame>(name, ShowingQueueType::ReplaceServed, lifetime.Guard(std::move(fill)), std::move(onClosed));
    }
    bool IsIdleAtHome() const;
    void LeaveForLevel();

    MainManager& game;
    const LocalPlayer player;
    Engine::Completion<Shown> turn; // in the chain of what is shown at home
    Base::Lifetime lifetime;
};

} // namespace Dodi
