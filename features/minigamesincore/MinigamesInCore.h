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
    std::int32_t Level = 0; // level of the main branch
    void Describe(Base::Fields& f) { FIELDS(f, Data, Level); }
};

class MinigamesInCoreConfig final : public EventControllerConfigWithInstance<MinigamesInCoreConfig> {
public:
    std::vector<MinigameInCoreConfig> Minigames;
    std::int32_t Reward = 0; // only shown in the window; nothing is paid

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

    std::vector<MinigameInCoreState> Minigames; // at most one per level

    void Describe(Base::Fields& f) override { f("Minigames", Minigames); }
};

/// Offers a craft before the next level. The player can play or skip it.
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

/// Crafts between levels. Some levels have one, which is offered until it was played or skipped, or until the level is
/// won.
class MinigamesInCoreController final : public GameFeature<MinigamesInCoreConfig, MinigamesInCoreStorage>,
                                        public IEnterMetaHandler,
                                        public IMatch3LevelCompleteHandler {
public:
    MinigamesInCoreController(MainManager& game, const MinigamesInCoreConfig& config)
        : GameFeature("MinigamesInCoreController", game, config) {}

    void EnterMeta(GameState from) override;
    /// Hides the button after a victory, before home appears: the craft belonged to the level that was won.
    void CompleteMatch3(bool, int) override { RefreshWidget(); }

protected:
    bool IsNeedToBeActive() const override { return IsEnabled(); } // offers have their own levels
    void Begin() override;
    void End() override { RefreshWidget(); }

private:
    /// Returns the craft for the next level. Null if there is none, or if it was already played or skipped.
    const MinigameInCoreConfig* Offer() const;
    void RefreshWidget();
    void ShowBriefing();
    void Play();
    void Finish(int level, bool isCompleted);

    EventButton button{game, config, config.Button, [this] { ShowBriefing(); }};
    Base::Connections windowEvents;
};

} // namespace Dodi
