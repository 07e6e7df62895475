#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// How far the player is in the room.
enum class MetaScreenState { Unknown, InProgress, Finalization, Complete, CompleteComingSoon, Minigame, Robbery };

/// What lies over the room: what the player owns, the next level, and what there is to do.
class MetaScreen final : public BaseFrame {
public:
    Base::Signal<> OnLevelPressed, OnTasksPressed, OnNewPressed;

    void SetState(MetaScreenState newState);
    MetaScreenState State() const { return state; }

    void SetLevelData(int level);
    /// Those that can be done now.
    void SetTasksData(int readyCount);
    /// The text below says when the next one comes.
    void SetLivesData(int amount, const std::string& description);
    void SetCoinsData(int amount);
    void SetGemsData(int amount); // the stars
    /// Where rewards fly to.
    Engine::SceneObject& CoinsBar() const { return coins->Object(); }
    Engine::SceneObject& GemsBar() const { return gems->Object(); }

    /// It never closes.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> lives, livesTime, coins, gems, levelText, tasksCount;
    Engine::Ref<Engine::Button> levelButton, tasksButton, newButton;
    Engine::Ref<Engine::SceneObject> tasksBadge, comingSoon, counters;
    MetaScreenState state = MetaScreenState::Unknown;
    Base::Connections clicks;
};

} // namespace Dodi
