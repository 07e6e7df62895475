#pragma once

#include "app/features/Hooks.h"
#include "app/player/Players.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "features/common/AskWindow.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class MainManager;

/// What duels of all kinds need to show themselves.
class DuelScreens {
public:
    DuelScreens(const DuelScreens&) = delete;

protected:
    explicit DuelScreens(MainManager& game);
    ~DuelScreens();

    /// What the player sees from here on, one thing after the other. `turn` learns when it is over.
    virtual Engine::Routine PlayOn() = 0;
    void Begin(Engine::Completion<Shown> done = {});
    /// What there was to see is gone, whatever he was looking at.
    void CloseWindows(std::initializer_list<const char*> names);
    template <class Window, class Choice>
    Engine::Ask<Choice> AskIn(const char* name,
                              std::function<Base::Connections(Window&, std::function<void(Choice)>)> fill) const {
        return AskWindow<Window, Choice>(name, lifetime.Guard(std::move(fill)));
    }
    /// He needs a name and a face to play against others. False when he does not want any.
    Engine::Ask<> CheckAvatar() const;

    /// Frames stay when a game ends. They come back to nobody then.
    template <class Frame>
    void Open(FrameManager& layer, const char* name, std::function<void(Frame*)> fill,
              std::function<void()> onClosed = {}) const {
        layer.Show<Frame>(name, ShowingQueueType::ReplaceServed, lifetime.Guard(std::move(fill)), std::move(onClosed));
    }
    void LeaveForLevel();

    MainManager& game;
    const LocalPlayer player;
    Engine::Completion<Shown> turn; // in the chain of what is shown at home
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
