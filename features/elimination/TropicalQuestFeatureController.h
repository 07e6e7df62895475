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

/// Leads the player through the elimination event: invitation, islands after each level, and the treasure.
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

    /// Null until the player can take part.
    CompetitionController* CurrentCompetition() { return competition ? &*competition : nullptr; }

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    /// Lets the time run out in ten seconds.
    void CompleteEvent_ByCheats() override;
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Starts a new competition, which waits for the player to take part.
    void Reset_ByCheats();
    void SetStage_ByCheats(int stage);

    // --- moments of the game
    void Update() override;
    void StartMatch3() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    int GetPriority() const override { return config.ShowPriority; }
    int GetPriority(AfterLevel) const override;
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
    /// Returns true if there is an invitation or a reward to show at home.
    bool HasNews() const;
    bool IsAnnounced() const override;
    bool IsNeedToBeActive() const override;
    std::vector<RunningEvent> RunningEvents() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    /// Returns true if a competition runs, or if its result was not shown yet.
    bool IsPlaying() const;
    bool HasExtraStep() const;

    /// Returns the text of the button; empty while the button is hidden.
    std::optional<std::string> StateText() const;
    void RefreshWidget() override;
    void ButtonPressed() override;
    void RemoveBadge();
    const FeaturePushNotificationsConfig& Reminders() const override { return config.Data.PushNotificationsConfig; }

    std::function<std::string()> TimeLeft() const;
    void Fill(CupStartWindow& window, const std::string& text = {}) const;
    void PlayScreens(std::function<Engine::Routine()> screens);
    /// Invites the player, starts a competition, and shows the opponents and the islands.
    Engine::Routine InviteAndStart(Engine::Completion<Shown> done);
    /// Shows the result of a level.
    Engine::Routine ShowResult(Engine::Completion<> next);
    Engine::Routine ShowTreasure();
    Engine::Routine ShowState();
    Engine::Routine GiveRewards(Engine::Completion<Shown> done);
    Engine::Ask<> Invite();
    Engine::Ask<> ShowOpponents();
    /// Returns when the player has reached the treasure, or has closed the screen.
    Engine::Ask<> ShowIslands(Mode mode);
    void ShowCooldownWindow();

    std::optional<CompetitionController> competition;
    std::optional<bool> lastResult; // result of the last level, until the player has seen what follows from it
    bool isGivingRewards = false;
    Engine::OwnRoutine playing;
    Pace updates{0.5};
    Base::Lifetime lifetime;
};

} // namespace Dodi
