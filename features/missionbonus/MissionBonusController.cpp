/*
 * Counts won levels and turns enough of them into additional moves, which last until a level is
 * lost. CompleteMatch3() changes the saved state; at home EnterMeta() draws the button,
 * PlayEndLevelAnimation() catches up on the new win, and Show() or a press opens the windows. The
 * bonus goes from counting to activated but unseen, and ShowReward() then puts it in use.
 * StartMatch3() must come before a level and CompleteMatch3() after it, because Resume() takes a
 * flag left set between them for a level that was broken off.
 */
#include "features/missionbonus/MissionBonusController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Consumables.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/InstructionWindow.h"
#include "features/missionbonus/MissionBonusWindow.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

namespace Dodi {

using Engine::App;

static const std::string MissionBonusEventName = "5_move_bonuses";

MissionBonusFeatureController::MissionBonusFeatureController(MainManager& game, const MissionBonusConfig& config)
    : EventFeature("MissionBonusFeatureController", game, config) {
    // The button keeps pointers into both configs, so these must live as long as the button.
    button.UnlockTrigger = &config.UnlockTriggerData;
    button.ShowsLockEarly = true;
    if (const auto* assets = MissionBonusAssetsConfig::Instance()) button.WidgetConfig = &assets->MetaWidgetConfig;
    unlocking = button.OnUnlockStateChanged.Subscribe([this](auto) { RefreshWidget(); });
}

// --- state for this player

bool MissionBonusFeatureController::IsEnableBySegment() const {
    const auto* segment = FirstSegment(config.EnableFeatureSegments);
    // A matching segment overrides Enabled() in both directions: it can switch the event on for
    // some players while it is off in general.
    return segment ? segment->IsEnable : config.Enabled();
}

int MissionBonusFeatureController::WinsToBonus() const {
    const auto* segment = FirstSegment(config.WinsToBonusSegments);
    return segment ? segment->Wins : config.WinsToReward;
}

// Worked out anew on each call, from the current level and shop segment. The moves shown before a
// level can therefore differ from those after it, for example if only the hard level has its own
// segment. The order of RewardSegments matters, as the first match ends the search.
auto MissionBonusFeatureController::Reward() const -> Moves {
    if (!config.IgnoreSegmentation)
        for (auto& segment : config.RewardSegments)
            if (Matches(segment)) return {segment.RealMoves, segment.FakeMoves};
    return {config.M3MovesRealReward, config.M3MovesFakeReward};
}

bool MissionBonusFeatureController::Matches(const MissionBonusConfig::MovesRewardSegment& segment) const {
    const BankSegment* bankSegment = game.shop.bank.CurrentSegment();
    const std::string level = game.campaign.CurrentLevelUid();
    // Without a current level the difficulty is -1, so a segment for difficulty 0 doesn't match by
    // accident.
    const int difficulty = level.empty() ? -1 : static_cast<int>(game.levelKinds.Of(level).difficulty);
    CustomDebug::Log(
        Base::Format("[MB] check segment: id '{0}' - bank '{1}', difficulty: segment '{2}' - cur level '{3}'",
                     segment.SegmentId, bankSegment ? bankSegment->ID : "", segment.LevelDifficulty, difficulty));
    // All three criteria must hold, and an ignored one counts as met. Without a shop segment, only
    // entries that ignore the id can match.
    return (segment.IgnoreSegmentId || (bankSegment && bankSegment->ID == segment.SegmentId)) &&
           (segment.IgnoreLevelDifficulty || difficulty == segment.LevelDifficulty) &&
           (segment.IgnoreCondition || Holds(segment.Condition));
}

bool MissionBonusFeatureController::IsNeedToBeActive() const {
    return (IsAnnounced() || MayRun()) && IsEnableBySegment();
}

// --- activation

void MissionBonusFeatureController::Resume() {
    // The flag is still set only if CompleteMatch3() never ran for the started level. Leaving the
    // game in that way costs a bonus in use, like a loss, but one the player hasn't seen yet is
    // kept.
    if (!save.IsMatch3Started) return;
    save.IsMatch3Started = false;
    MarkForSaving();
    if (!IsNeedToBeActive())
        ResetSave();
    else if (IsBonusInUse())
        DisableBonus();
}

void MissionBonusFeatureController::End() {
    EventFeature::End();
    ResetSave();
}

// --- levels

/// Returns 0 until the player has seen the bonus. GetReduceMoves() takes moves away even before that.
int MissionBonusFeatureController::GetAdditionalMoves() const { return IsBonusInUse() ? Reward().fake : 0; }

// With 5 real and 8 fake moves, the level loses 3 of its own and the player sees 8 added, so it
// gets 5 moves longer. After a loss MovesAddedInCurrentLevel keeps the 3 away although nothing is
// added any more; the next counted win ends that.
int MissionBonusFeatureController::GetReduceMoves() const {
    if (!save.IsBonusActive && !save.MovesAddedInCurrentLevel) return 0;
    const Moves moves = Reward();
    return moves.fake - moves.real;
}

std::unique_ptr<Puzzle::Match3::LevelLoss> MissionBonusFeatureController::LoseItemInfo() const {
    const auto* assets = MissionBonusAssetsConfig::Instance();
    // Null means that a loss costs the player nothing here, which includes a bonus that was
    // activated but not yet shown.
    if (!IsBonusInUse() || !assets) return nullptr;
    return std::make_unique<Puzzle::Match3::LevelLoss>(
        Puzzle::Match3::LevelLoss{.Icon = assets->LoseReward,
                                  .Amount = Base::Format("+{0}", Reward().fake),
                                  .Name = config.TitleLocalizationKey,
                                  .Priority = config.LoseInfoPriority,
                                  .TextColor = assets->LoseRewardItemTextColor,
                                  .View = assets->LoseRewardPrefab});
}

void MissionBonusFeatureController::StartMatch3() {
    save.IsMatch3Started = true;
    MarkForSaving();
}

void MissionBonusFeatureController::CompleteMatch3(bool isWin, int pointsFactor) {
    CustomDebug::Log(
        Base::Format("[LightBallEventController] CompleteM3: isWin = {0}, levelDifficulty = {1}", isWin, pointsFactor));
    // Cleared before the early return below, so that a finished level is never mistaken for a
    // broken off one, even while the event is locked or off.
    save.IsMatch3Started = hasNewProgress = false;
    MarkForSaving();
    if (IsAnnounced() || button.IsUnlocking() || !IsNeedToBeActive()) return; // the player doesn't know the event yet
    // A win with an active bonus changes nothing, and a loss without one keeps the wins counted so
    // far. If 3 wins are needed, win, loss, win, win still activates the bonus.
    if (isWin && !save.IsBonusActive) {
        save.MovesAddedInCurrentLevel = false;
        hasNewProgress = true;
        ++save.CurrentProgress;
        CustomDebug::Log(
            Base::Format("[LightBallEventController] AwardMatch3: Save.CurrentProgress = {0}", save.CurrentProgress));
        if (save.CurrentProgress >= WinsToBonus()) ActivateBonus();
    } else if (!isWin && IsBonusInUse()) {
        save.MovesAddedInCurrentLevel = true;
        DisableBonus();
    }
}

// The event is sent first, with the count as it was reached. Then the count is set to the needed
// number: if that number fell from 5 to 3 while 4 wins were saved, the next win reports 5 and
// stores 3, and the bar isn't overfilled.
void MissionBonusFeatureController::ActivateBonus() {
    SendAnalytics("special_event_bonus_activated");
    save.CurrentProgress = WinsToBonus();
    save.IsBonusActive = save.NeedShowRewardWindow = true;
    game.consumables.Add(ConsumableType::Moves, Reward().real, ExpenseType::Free, MissionBonusEventName);
}

void MissionBonusFeatureController::DisableBonus() {
    if (!save.IsBonusActive) return;
    // Must be sent before the count is cleared, because SendAnalytics() reads it as the stage.
    SendAnalytics("special_event_bonus_finished");
    save.IsBonusActive = save.NeedShowRewardWindow = save.RewardShowed = false;
    save.CurrentProgress = 0;
    MarkForSaving();
}

void MissionBonusFeatureController::ResetSave() {
    DisableBonus();
    // MovesAddedInCurrentLevel survives the reset, since it belongs to the level that was lost and
    // not to the event. Everything else starts over, including the introduction and the trigger
    // event.
    const bool movesAdded = save.MovesAddedInCurrentLevel;
    save = {};
    save.MovesAddedInCurrentLevel = movesAdded;
    MarkForSaving();
}

void MissionBonusFeatureController::SendAnalytics(const char* event) const {
    Engine::Json json = game.analytics.CommonValues({.uid = false});
    json.Append("stage", save.CurrentProgress);
    json.Append("special_event_name", MissionBonusEventName);
    game.analytics.SendEvent(event, json);
}

// --- at home

void MissionBonusFeatureController::EnterMeta(GameState) {
    if (!IsNeedToBeActive()) return;
    // The exchange runs only once the event is unlocked, so the flag stays unset while it is
    // announced. After that the event is sent once until the save is reset.
    if (!IsAnnounced() && !std::exchange(save.TriggerEventSent, true)) {
        MarkForSaving();
        SendAnalytics("special_event_triger_activated");
    }
    RefreshWidget();
}

void MissionBonusFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    // The order decides: a locked event never shows a claim. A fresh win that activated the bonus
    // still counts as Counting, so that the bar can fill before the reward is offered.
    const auto look = !IsNeedToBeActive()                            ? Hidden
                      : IsAnnounced()                                ? Locked
                      : save.NeedShowRewardWindow && !hasNewProgress ? Claim
                                                                     : Counting;
    const bool isShown = button.Show(
        look, [moves = Reward().fake] { return Base::Format("+{0}", moves); }, 0);
    // The bar leaves out the newest win until PlayProgress() has animated it. With 3 wins needed,
    // the third one first shows 2 of 3 and then fills to 3 of 3.
    if (isShown && look != Locked && !button.IsAboutToUnlock()) // a locked bar shows the level
        button->Bar().Show(save.CurrentProgress - (hasNewProgress ? 1 : 0), WinsToBonus());
    if (look != Locked && HomeScreen(game)) game.CurrentHome->Display().RefreshCounters();
}

void MissionBonusFeatureController::ButtonPressed() {
    CustomDebug::Log("[LightBallMetaController] OnMetaEventWidgetClicked");
    if (save.NeedShowRewardWindow) return ShowReward([] {});
    if (IsAnnounced()) CustomDebug::Log("[LightBallMetaController] OnMetaEventWidgetClicked: event inactive");
    Open();
}

std::string MissionBonusFeatureController::LevelLabelView() const {
    const auto* assets = MissionBonusAssetsConfig::Instance();
    return assets ? assets->Match3LevelButtonLabel : "";
}

void MissionBonusFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    // Calls done at once if there is nothing to animate, otherwise whoever waits for it would be
    // stuck.
    if (!HasEndLevelAnimation()) return done();
    App().scenes.routines.Start(button.Get(), [this, done] { return PlayProgress(done); });
}

/// Animates the button and its bar, while other animations may already begin.
Engine::Routine MissionBonusFeatureController::PlayProgress(Engine::Completion<> done) {
    // Cleared first, so that a refresh during the animation draws the full count and the same win
    // isn't animated twice.
    hasNewProgress = false;
    const auto showCount = [this] { button->Bar().ShowCount(save.CurrentProgress, WinsToBonus()); };
    // The last step activates the bonus. Its window then waits until the bar is full.
    const bool activatesBonus = save.NeedShowRewardWindow;
    // After an ordinary win done is passed along, so that others can go on while the bar still
    // fills. On activation the callback is empty and done waits for the reward window.
    co_await button->Receive(
        nullptr, Reward().fake, false, showCount, activatesBonus ? std::function<void()>() : [done] { done(); });
    if (!activatesBonus) done(); // in case the flight was cut short and nothing has landed
    co_await button->Bar().FillTo(save.CurrentProgress, WinsToBonus());
    // The player may have opened the window with the button.
    if (activatesBonus) {
        if (save.NeedShowRewardWindow)
            ShowReward(done);
        else
            done();
    }
}

/// Shows the new moves, which fly to the level button.
void MissionBonusFeatureController::ShowReward(std::function<void()> done) {
    CustomDebug::Log("[LightBallMetaController] ShowRewardWindow");
    // From here on the bonus is in use: GetAdditionalMoves() returns its moves and a loss can end
    // it. Clearing the flag before the window opens also keeps a second press from showing the
    // reward again.
    save.NeedShowRewardWindow = false;
    save.RewardShowed = true;
    MarkForSaving();
    const int moves = Reward().fake;
    RewardsWindow::Open(game,
                        {.titleTerm = config.TitleLocalizationKey,
                         .rewards = {RewardInfo::Steps(moves)},
                         .text = Base::Format(Engine::Translate("missionbonus.active"), WinsToBonus(), moves,
                                              Engine::Translate(config.TitleLocalizationKey)),
                         .from = button ? std::optional(button->Icon().Position()) : std::nullopt,
                         .window = "LightBallRewardWindow"},
                        [this, done = std::move(done)] {
                            // Redraws the button from claim to counting before the waiting chain
                            // goes on.
                            RefreshWidget();
                            done();
                        });
}

int MissionBonusFeatureController::GetPriority() const {
    return save.NeedShowRewardWindow ? config.ApplyRewardPriority : config.ShowPriority;
}

void MissionBonusFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    CustomDebug::Log("[missionBonusFeatureController] Start");
    if (!IsNeedToBeActive()) return done(Shown::Nothing);
    // Must be read before FirstEntryShowed is set below, because IsNewToPlayer() depends on it.
    const bool isFirst = IsNewToPlayer();
    if (!IsAnnounced() && !isFirst && !save.FirstEntryShowed) {
        save.FirstEntryShowed = true; // the player already takes part and needs no introduction
        MarkForSaving();
    }
    if (!isFirst && !save.NeedShowRewardWindow) return done(Shown::Nothing);
    // The reward goes before the introduction. Both can be due if 0 wins are needed: the first win
    // then activates the bonus and stores a count of 0, which still looks new.
    if (save.NeedShowRewardWindow)
        ShowReward([done] { done(Shown::Something); });
    else
        Open(true, std::move(done));
}

std::string MissionBonusFeatureController::ColoredName() const {
    const std::string name = Engine::Translate(config.TitleLocalizationKey);
    const auto* assets = MissionBonusAssetsConfig::Instance();
    return assets ? Base::Format("<color={0}>{1}</color>", Base::ToHex(assets->MainWindowFeatureNameTextColor), name)
                  : name;
}

void MissionBonusFeatureController::Open(bool isFirstEntry, Engine::Completion<Shown> done) {
    showing.Start([this, isFirstEntry, done] { return ShowMainWindow(isFirstEntry, done); });
}

Engine::Routine MissionBonusFeatureController::ShowMainWindow(bool isFirstEntry, Engine::Completion<Shown> done) {
    const auto fill = [this, isFirstEntry](MissionBonusMainWindow& window, auto accept) {
        // Set by each opening, also one by the button, so that Show() doesn't bring up the
        // introduction later on its own.
        save.FirstEntryShowed = true;
        MarkForSaving();
        if (IsAnnounced())
            window.ShowLocked(config.StartEventTriggerData.Match3LevelIndex, Reward().fake);
        else if (isFirstEntry)
            window.ShowFirstEntry(ColoredName(), WinsToBonus(), Reward().fake);
        else
            window.Show(ColoredName(), save.CurrentProgress, WinsToBonus(), Reward().fake, save.IsBonusActive);
        // The division rounds down: 5 wins give 35 / 10 = 3. It is done in 64 bits, so that a
        // large number of wins can't overflow when multiplied by 7.
        if (auto* infoButton = window.Object().GetBelow<InstructionButton>())
            infoButton->Values = {{"wins", std::to_string(WinsToBonus())},
                                  // Matches the bar on the picture, which is filled to 70 %.
                                  {"shown", std::to_string(std::int64_t{WinsToBonus()} * 7 / 10)},
                                  {"moves", std::to_string(Reward().fake)}};
        CustomDebug::Log("[LightBallEventController] Main window showed");
        return window.PlayPressed.Subscribe(accept);
    };
    if (co_await AskWindow<MissionBonusMainWindow>("LightBallMainWindow", fill))
        LeaveForLevel(game, done);
    else
        done(Shown::Something);
}

} // namespace Dodi
