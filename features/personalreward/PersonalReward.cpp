/*
 * Gives bonus moves in a range of levels once the player has accepted them in a window. Start()
 * saves the range and marks the window as not shown. Show() or ExtraEnterMeta() then opens it, and
 * taking the moves sets WindowShowed, which switches on the bonus that the level code asks for.
 * CompleteMatch3() ends the run when the player's level number reaches the saved end.
 */
#include "features/personalreward/PersonalReward.h"

#include "app/economy/Amounts.h"
#include "app/economy/Consumables.h"
#include "app/storage/CommonStorage.h"
#include "engine/text/Languages.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

using enum PersonalRewardState;

void PersonalRewardConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, ShowPriority, EndEventTriggerData);
    f.Remote("Match3RealLevelBonus", Match3RealLevelBonus, AnAmount);
    f.Remote("Match3FakeLevelBonus", Match3FakeLevelBonus, AnAmount);
    REMOTE_FIELDS(f, Match3LevelButtonLabel);
}

void PersonalRewardStorage::Describe(Base::Fields& f) {
    f("State", State)("WindowShowed", WindowShowed)("Finished", Finished);
    f("StartLevel", StartLevel)("EndLevel", EndLevel);
}

// A finished run stays off because of the saved Finished flag. The developer's start overrides
// that flag, the level range and the enabled state alike.
bool PersonalRewardFeatureController::IsNeedToBeActive() const {
    const bool isInLevelRange = IsAvailableByLevel() && !HasReached(config.EndEventTriggerData);
    return (IsEnabled() && isInLevelRange && !save.Finished) || CheatActivated();
}

// A run that is already active in the save continues with its own levels and window state, even if
// the config now names another end.
void PersonalRewardFeatureController::Begin() {
    if (save.State != Active) Start(config.EndEventTriggerData.Match3LevelIndex);
}

void PersonalRewardFeatureController::Start(int endLevel) {
    save.State = Active;
    save.StartLevel = game.progress.GetMainBranchLevelNumber();
    save.EndLevel = endLevel;
    save.WindowShowed = save.Finished = false;
    MarkForSaving();
}

void PersonalRewardFeatureController::End() {
    // While this flag is set, IsNeedToBeActive() returns true whatever Finished says, so it has to
    // be cleared as well.
    SetCheatActivated(false);
    save.State = Inactive;
    save.WindowShowed = save.Finished = true;
    MarkForSaving();
}

std::vector<DeveloperCommand> PersonalRewardFeatureController::DeveloperCommands() {
    return {{"Start at this level", [this] { Cheat_Start(); }}, {"Finish", [this] { Cheat_Finish(); }}};
}

void PersonalRewardFeatureController::Cheat_Start() {
    ForceStart();
    // Keeps the length of the configured range: with a start at 10 and an end at 15, a player at
    // level 42 gets the end level 47. This comes after ForceStart(), since Begin() may have saved
    // the config's own end level.
    Start(game.progress.GetMainBranchLevelNumber() + config.EndEventTriggerData.Match3LevelIndex -
          config.StartEventTriggerData.Match3LevelIndex);
    ShowStartWindow([] {});
}

bool PersonalRewardFeatureController::IsDue() const {
    // Without a home screen, no tutorial counts as pending.
    const bool hasPendingTutorial = game.CurrentHome && game.CurrentHome->Tutorials().IsPending();
    return save.State == Active && !save.WindowShowed && !hasPendingTutorial;
}

/// Returns true if the show chain has to open the window. If the tasks window opens by itself first, ExtraEnterMeta()
/// does it later.
bool PersonalRewardFeatureController::IsDueInShowChain() const {
    const bool opensTasks =
        MetaScreenTutorialsDriver::IsUseNewFlow() && game.CurrentHome && game.CurrentHome->Tutorials().WillOpenTasks();
    return IsDue() && !opensTasks;
}

void PersonalRewardFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    if (!IsDueInShowChain()) return done(Shown::Nothing);
    ShowStartWindow([done] { done(Shown::Something); });
}

void PersonalRewardFeatureController::ExtraEnterMeta(Engine::Completion<> done) {
    // If the window was already accepted in the show chain, WindowShowed makes this finish at
    // once.
    if (!IsDue()) return done();
    ShowStartWindow(std::move(done));
}

// Opening the window changes nothing in the save. Until the moves are taken, WindowShowed stays
// false and the window remains due.
void PersonalRewardFeatureController::ShowStartWindow(std::function<void()> done) {
    const int moves = config.Match3FakeLevelBonus;
    const std::vector<RewardInfo> rewards{RewardInfo::Steps(moves)};
    ReportEvent("personal_bonus_screen_displayed");
    game.ui.Popups->Prewarm("PersonalRewardFlight", {}); // the moves must not disappear before their flight
    NoticeWindow::Open(game.ui, "PersonalRewardStartWindow",
                       {.text = Base::Format(Engine::Translate("personal_reward.window.description"), moves,
                                             save.EndLevel - save.StartLevel),
                        .rewards = rewards,
                        .answer = [done = std::move(done)](bool) { done(); }, // the window has only one answer
                        .onTaken =
                            [this, rewards] {
                                // From here on IsRunning() is true, so GetAdditionalMoves() and
                                // GetReduceMoves() stop returning 0.
                                save.WindowShowed = true;
                                MarkForSaving();
                                ReportEvent("personal_bonus_received");
                                // Flies the moves from the window to the level button.
                                const PaidRewards moves{
                                    .rewards = rewards,
                                    .show = RewardShow::Flight,
                                    .from = game.ui.Object().LocalToWorld({0, 190, 0}), // place in the window
                                    .window = "PersonalRewardFlight"};
                                RewardsWindow::Open(game, moves);
                            }});
}

// With a fake bonus of 5 and a real one of 3, GetAdditionalMoves() announces 5, 3 are added here,
// and GetReduceMoves() returns the difference of 2.
void PersonalRewardFeatureController::StartMatch3() {
    if (IsRunning())
        game.consumables.Add(ConsumableType::Moves, config.Match3RealLevelBonus, ExpenseType::Free, "personal_bonus");
}

// The result of the level is ignored, as the level number alone decides. A run whose window was
// never accepted ends here, too.
void PersonalRewardFeatureController::CompleteMatch3(bool, int) {
    if (save.State == Active && game.progress.GetMainBranchLevelNumber() >= save.EndLevel) End();
}

} // namespace Dodi
