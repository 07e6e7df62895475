#pragma once

#include "app/features/Hooks.h"
#include "app/player/Players.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "features/common/AskWindow.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class MainManager;

/// Base class for the screens of duels: shows one window after the other, as a part of what the player sees at home.
class DuelScreens {
public:
    DuelScreens(const DuelScreens&) = delete;

protected:
    explicit DuelScreens(MainManager& game);
    ~DuelScreens();

    /// Shows everything that is due, one window after the other. Its end also ends the turn in the show chain, unless
    /// `turnDone` was called before.
    virtual Engine::Routine ShowEventWindows() = 0;
    /// Starts ShowEventWindows(), and stops a running one. `done` becomes `turnDone`.
    void Begin(Engine::Completion<Shown> done = {});
    /// Stops ShowEventWindows() and closes these windows, because their content has gone.
    void CloseWindows(std::initializer_list<const char*> names);
    /// Shows a window and waits until the player accepts or closes it, as AskWindow() does. `fill` is not called after
    /// the end of this object.
    template <class Window>
    Engine::Ask<> AskIn(const char* name,
                        std::function<Base::Connections(Window&, std::function<void()> accept)> fill) const {
        return AskWindow<Window>(name, lifetime.Guard(std::move(fill)));
    }
    /// Asks new players for the name and the avatar that opponents see. The result is false if other windows have
    /// replaced these.
    Engine::Ask<> AskForProfile() const;

    /// Opens a frame. Frames may outlive this object; `fill` is not called then.
    template <class Frame>
    void Open(FrameManager& layer, const char* name, std::function<void(Frame*)> fill,
              std::function<void()> onClosed = {}) const {
        layer.Show<Frame>(name, ShowingQueueType::ReplaceServed, lifetime.Guard(std::move(fill)), std::move(onClosed));
    }
    /// Closes all windows, opens the one before the next level, and ends the turn.
    void LeaveForLevel();

    MainManager& game;
    const LocalPlayer player;
    Engine::Completion<Shown> turnDone; // called when the player has seen everything
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
