#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// How far the player is in the room.
enum class MetaScreenState { Unknown, InProgress, Finalization, Complete, CompleteComingSoon, Minigame, Robbery };

/// What lies over the room: what the player owns, the next level, and what there is to do.
class MetaScreen final : public BaseFrame {
public:
    Base::Signal<> OnLevelPressed, OnTasksPressed, OnNewPressed, OnLivesPressed, OnCoinsPressed;

    void SetState(MetaScreenState newState);
    MetaScreenState State() const { return state; }

    /// Levels may have another name.
    void SetLevelData(int level, const char* term = "Level");
    /// That the next level begins with.
    void SetExtraMoves(int moves);
    /// Those that can be done now.
    void SetTasksData(int readyCount);
    /// The text below says when the next one comes.
    void SetLivesData(int amount, const std::string& description);
    void SetCoinsData(int amount);
    void SetGemsData(int amount); // the stars
    /// Stars of new things fly there.
    Engine::SceneObject& TasksButton() const { return tasksButton->Object(); }
    /// What was won flies to the counters, which go up with it to these numbers.
    Engine::Routine PlayReward(int wonCoins, int wonStars, int allCoins, int allStars);

    /// A button of an event beside the room, for as long as this screen is there: a template with a T.
    template <class T>
    T& AddEventWidget(const T& original, bool isLeft) {
        return Engine::Copy(original, isLeft ? leftWidgets.Get() : rightWidgets.Get());
    }

    /// The running event that is shown largest, below the counters.
    template <class T>
    T& AddTopControl(const T& original) {
        return Engine::Copy(original, topControl.Get());
    }

    /// It never closes.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    /// So many of them, one after the other.
    Engine::Tween Fly(Engine::SceneObject& original, int count, std::function<void(int landed)> onLanded);

    Engine::Ref<Engine::SceneObject> coinsIcon, gemsIcon;
    Engine::Ref<Engine::Text> lives, livesTime, coins, gems, levelText, tasksCount, extraMoves;
    Engine::Ref<Engine::Button> levelButton, tasksButton, newButton, livesButton, coinsButton;
    Engine::Ref<Engine::SceneObject> tasksBadge, comingSoon, counters, leftWidgets, rightWidgets, topControl;
    MetaScreenState state = MetaScreenState::Unknown;
    Base::Connections clicks;
};

} // namespace Dodi
