#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/elimination/TropicalQuestWindows.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class CupStartWindow;

/// Leads the player from island to island, among others of whom each level leaves fewer.
class TropicalQuestFeatureController final : public EventFeature<TropicalQuestFeatureConfig, TropicalQuestFeatureSave>,
                                             public IUpdatable,
                                             public IMatch3LevelStartHandler,
                                             public IMatch3LevelCompleteHandler,
                                             public IMatch3FinalExtraStepsHandler,
                                             public IMatch3RestartExtraStepsHandler,
                                             public IMatch3BackgroundProvider,
                                             public ILoseProgressProvider,
                                             public IEnterMetaHandler,
                                             public IEnterMetaShowChainHandler {
public:
    TropicalQuestFeatureController(MainManager& game, const TropicalQuestFeatureConfig& config);

    /// Null until the player may take part.
    CompetitionController* CurrentCompetition() { return competition ? &*competition : nullptr; }

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    /// In ten seconds.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// A new one, which waits for the player to take part.
    void Reset_ByCheats();
    void SetStage_ByCheats(int stage);

    // --- moments of the game
    void Update() override;
    void StartMatch3() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    /// Asked after a level, and again at home.
    int GetPriority() const override;
    void CheckExtraStep(Engine::Completion<> next) override;
    std::string Match3Background() const override;
    std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return button.IsAboutToUnlock(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override { button.WaitLocked(std::move(done)); }
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void RegisterPushNotifications() override;

private:
    using Ending = CompetitionController::Ending;
    using Mode = TropicalQuestEventScreen::Mode;

    bool CanStartEvent() const;
    /// An invitation, or his share.
    bool HasNews() const;
    bool IsAnnounced() const;
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    /// It is under way, or has just ended.
    bool IsPlaying() const;
    bool HasExtraStep() const;

    /// What the button says; none while it is hidden.
    std::optional<std::string> StateText() const;
    void RefreshWidget() override;
    void ButtonPressed() override;
    void TakeMarkAway();
    const FeaturePushNotificationsConfig& Reminders() const override { return config.Data.PushNotificationsConfig; }

    std::function<std::string()> TimeLeft() const;
    void Fill(CupStartWindow& window, const std::string& text = {}) const;
    void Follow(std::function<Engine::Routine()> story);
    /// An invitation, those who come with him, and the islands.
    Engine::Routine TakePart(Engine::Completion<Shown> done);
    /// What has come of a level.
    Engine::Routine PlayResult(Engine::Completion<> next);
    Engine::Routine ShowTreasure();
    Engine::Routine ShowState();
    Engine::Routine GiveRewards(Engine::Completion<Shown> done);
    Engine::Ask<bool> Invite();
    Engine::Ask<> ShowOpponents();
    /// Until he has seen what happens there, or has left them.
    Engine::Ask<bool> ShowIslands(Mode mode);
    void ShowCooldownWindow();

    std::optional<CompetitionController> competition;
    std::optional<bool> lastResult; // of a level, until the player has seen what comes of it
    bool isGivingRewards = false;
    Engine::OwnRoutine playing;
    Pace updates{0.5};
    Base::Lifetime lifetime;
};

} // namespace Dodi
