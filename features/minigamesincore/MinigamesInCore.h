#pragma once

#include "features/GameFeature.h"
#include "features/common/EventControllerConfig.h"
#include "meta/crafts/MinigamesAbRemoteConfig.h"
#include "meta/quests/QuestTaskData.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

struct MinigameInCoreConfig {
    QuestActionData Data;
    std::int32_t Level = 0; // of the main branch
    void Describe(Base::Fields& f) { FIELDS(f, Data, Level); }
};

class MinigamesInCoreConfig final : public EventControllerConfigWithInstance<MinigamesInCoreConfig> {
public:
    std::vector<MinigameInCoreConfig> Minigames;
    std::int32_t Reward = 0; // a number in the window; nothing is paid

    void Describe(Base::Fields& f) override;
};

enum class MinigameInCoreStateType : std::int32_t { None, Completed, Skipped };

struct MinigameInCoreState {
    std::int32_t Level = 0;
    MinigameInCoreStateType State = MinigameInCoreStateType::None;
    void Describe(Base::Fields& f) { f("Level", Level)("State", State); }
};

class MinigamesInCoreStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MinigamesInCore";
    static constexpr int StorageVersion = 1;

    std::vector<MinigameInCoreState> Minigames; // one a level at most

    void Describe(Base::Fields& f) override { f("Minigames", Minigames); }
};

/// Offers a craft before the next level: the player may make something, or say that he doesn't want to.
class MinigamesInCoreBriefingWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnSkipPressed;

    void SetReward(int number);
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> playButton, skipButton;
    Engine::Ref<Engine::Text> reward;
    Base::Connections clicks;
};

/// Crafts between levels: some levels have one, which is offered until it was played or skipped, or the level is won.
class MinigamesInCoreController final : public GameFeature<MinigamesInCoreConfig, MinigamesInCoreStorage>,
                                        public IEnterMetaHandler {
public:
    MinigamesInCoreController(MainManager& game, const MinigamesInCoreConfig& config)
        : GameFeature("MinigamesInCoreController", game, config) {}

    void EnterMeta(GameState from) override;

protected:
    bool IsNeedToBeActive() const override { return IsEnabled(); } // each offer says its own level
    void Begin() override;
    void End() override { RefreshWidget(); }

private:
    /// Of the level that comes next; null when there is none, or not any more.
    const MinigameInCoreConfig* Offer() const;
    void RefreshWidget();
    void ShowBriefing();
    void Play();
    void Finish(int level, bool isCompleted);

    EventButton button{game, config, config.Button, [this] { ShowBriefing(); }};
    Base::Connections windowEvents;
};

} // namespace Dodi
