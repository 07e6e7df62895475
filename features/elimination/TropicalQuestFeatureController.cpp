#include "features/elimination/TropicalQuestFeatureController.h"

#include "app/notifications/PushNotifications.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/cups/CupStartWindow.h"
#include "features/profile/ChooseAvatarController.h"
#include "match3/session/BrixMetaGame.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <limits>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;
using enum EventState;

TropicalQuestFeatureController::TropicalQuestFeatureController(MainManager& game,
                                                               const TropicalQuestFeatureConfig& config)
    : EventFeature("TropicalQuestFeatureController", game, config) {}

// --- when it is

bool TropicalQuestFeatureController::CanStartEvent() const {
    return !config.Data.OpponentsStages.empty() && game.now() >= config.Data.StartDate && IsAvailableByLevel();
}

bool TropicalQuestFeatureController::IsAnnounced() const {
    return !CanStartEvent() && save.Id == 0 &&
           game.progress.CurrentMatch3LevelIndex() >= config.UnlockTriggerData.Match3LevelIndex;
}

bool TropicalQuestFeatureController::IsNeedToBeActive() const {
    return IsAnnounced() || CanStartEvent() || CheatActivated();
}

bool TropicalQuestFeatureController::IsPlaying() const {
    return competition &&
           (save.CurrentState == ActiveCompetition || save.CurrentState == Won || save.CurrentState == Lost);
}

void TropicalQuestFeatureController::Update() {
    if (!competition || !updates.IsDue(game.now())) return;
    competition->Refresh();
    RefreshWidget();
}

// --- levels

void TropicalQuestFeatureController::StartMatch3() {
    lastResult.reset();
    if (competition) competition->OnMatch3Started();
}

void TropicalQuestFeatureController::CompleteMatch3(bool isWin, int) {
    if (!competition) return;
    if (save.CurrentState == ActiveCompetition) lastResult = isWin;
    competition->OnMatch3Finished(isWin);
}

int TropicalQuestFeatureController::GetPriority() const {
    if (game.states.State() != GameState::Match3) return config.ShowPriority;
    return IsPlaying() && lastResult ? config.Match3ExtraStepOrder : std::numeric_limits<int>::min();
}

void TropicalQuestFeatureController::CheckExtraStep(Engine::Completion<> next) {
    if (!IsPlaying() || !std::exchange(lastResult, {})) return next();
    const Done done = [answer = std::make_shared<Engine::Completion<>>(std::move(next))] { (*answer)(); };
    if (save.CurrentState == ActiveCompetition) return ShowEventScreen(Mode::WonStage, done);
    if (save.CurrentState == Lost)
        return ShowEventScreen(Mode::LostCompetition, [this, done] {
            competition->WaitCooldown();
            done();
        });
    competition->OnReadyToClaimRewards();
    ShowEventScreen(Mode::WonCompetition, [this, done] { GiveRewards(done); });
}

std::string TropicalQuestFeatureController::Match3Background() const {
    const auto& all = config.Data.Match3BackgroundSprites;
    const auto stage = static_cast<std::size_t>(save.CurrentStage);
    return IsPlaying() && stage < all.size() ? all[stage] : "";
}

std::unique_ptr<Puzzle::Match3::LevelLoss> TropicalQuestFeatureController::LoseItemInfo() const {
    if (!competition || save.CurrentState != ActiveCompetition) return nullptr;
    return std::make_unique<Puzzle::Match3::LevelLoss>(
        App().content.Load<Engine::Sprite>("features/elimination/TropicalQuest"),
        Base::Format("{0}/{1}", save.CurrentStage + 1, config.Data.StagesCount()), nullptr, "tropicalquest.eventname",
        2);
}

// --- at home

void TropicalQuestFeatureController::EnterMeta(GameState) {
    if (!competition && CanStartEvent()) competition.emplace(game, config.Data, save);
    if (competition && std::exchange(save.Match3StartedButNotFinished, false) &&
        save.CurrentState == ActiveCompetition) {
        save.WonLastCompetition = false; // nobody leaves a level and goes on
        competition->WaitCooldown();
    }
    // The game was closed before he could see how it ended.
    if (competition && save.CurrentState == Won) competition->OnReadyToClaimRewards();
    if (competition && save.CurrentState == Lost) competition->WaitCooldown();
    if (competition) competition->Refresh();
    RefreshWidget();
}

bool TropicalQuestFeatureController::IsNeedLockInputBeforeShowChain() const {
    if (!competition) return false;
    return (save.CurrentState == WaitingStart && !save.StartAnnounced) ||
           (save.CurrentState == GivingRewards && App().web.IsOnline());
}

void TropicalQuestFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    turn = std::move(done);
    if (competition && save.CurrentState == WaitingStart && !save.StartAnnounced) return ShowStartWindow();
    if (competition && save.CurrentState == GivingRewards && App().web.IsOnline())
        return GiveRewards([this] { turn(Shown::Something); });
    turn(Shown::Nothing);
}

static std::string TimeText(TimeSpan left) {
    return GetTimeString(left, {.atEnd = Engine::Translate("common.timer.finished")});
}

std::optional<std::string> TropicalQuestFeatureController::StateText() const {
    if (!competition) return std::nullopt;
    const bool isCooling = save.CurrentState == Cooldown;
    if (save.CurrentState == WaitingStart || save.CurrentState == ActiveCompetition)
        return TimeText(competition->ActiveTimeLeft());
    if (save.CurrentState == GivingRewards || (isCooling && save.LooseLastCompetitionByTime) ||
        (isCooling && save.WonLastCompetition && competition->WasWonInCurrentSession))
        return Engine::Translate("cup.completed");
    return isCooling && !save.WonLastCompetition ? std::optional(TimeText(competition->LooseCooldownTimeLeft()))
                                                 : std::nullopt;
}

void TropicalQuestFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    const auto text = StateText();
    const auto look = !competition                         ? (IsAnnounced() ? Locked : Hidden)
                      : !text                              ? Hidden
                      : save.CurrentState == GivingRewards ? Claim
                                                           : Counting;
    button.Show(
        look, [text] { return text.value_or(""); }, save.HasNotify ? 1 : 0);
}

void TropicalQuestFeatureController::ButtonPressed() {
    if (!competition || save.CurrentState == WaitingStart) return ShowStartWindow();
    if (std::exchange(save.HasNotify, false)) MarkForSaving();
    switch (save.CurrentState) {
    case ActiveCompetition: return ShowEventScreen(Mode::Info);
    case Lost: return ShowEventScreen(Mode::LostCompetition, [this] { competition->WaitCooldown(); });
    case Won: // he has not seen it yet
        competition->OnReadyToClaimRewards();
        return ShowEventScreen(Mode::WonCompetition, [this] { GiveRewards({}); });
    case GivingRewards:
        if (App().web.IsOnline()) return GiveRewards({});
        return ShowNoInternetText(game);
    case Cooldown:
        if (save.LooseLastCompetitionByTime) return ShowEventScreen(Mode::AfterLoseCompetition);
        if (save.WonLastCompetition) return ShowEventScreen(Mode::AfterWonCompetition);
        return ShowNotice(*game.ui.Windows, "TropicalQuestCooldownWindow");
    default: return;
    }
}

// --- windows

std::function<std::string()> TropicalQuestFeatureController::TimeLeft() const {
    return lifetime.Guard([this] {
        if (!competition) return std::string();
        return TimeText(save.CurrentState == Cooldown ? competition->LooseCooldownTimeLeft()
                                                      : competition->ActiveTimeLeft());
    });
}

void TropicalQuestFeatureController::Fill(CupStartWindow& window, const std::string& text) const {
    const FeatureRewardPackConfig treasure{"", {RewardInfo::HardCurrency(config.Data.FinalCashReward)}};
    window.Show(TimeLeft(), competition ? 0 : config.StartEventTriggerData.Match3LevelIndex, {&treasure, 1}, text);
}

void TropicalQuestFeatureController::ShowStartWindow() {
    const auto fill = [this](BaseFrame* frame) {
        auto* window = dynamic_cast<CupStartWindow*>(frame);
        if (!window) return turn(Shown::Nothing);
        Fill(*window, Base::Format(Engine::Translate("tropicalquest.startevent.grandprize"),
                                   Base::ToStringSeparateThousands(config.Data.FinalCashReward)));
        save.StartAnnounced = true;
        save.HasNotify = false;
        MarkForSaving();
        RefreshWidget();
        windowEvents.Clear();
        startEnd = [this] { turn(Shown::Something); };
        windowEvents += window->PlayPressed.Subscribe([this] {
            if (!competition) return StartPressed();
            ChooseAvatarController::CheckPlayerAvatar(game.ui, [this] { StartPressed(); });
        });
    };
    game.ui.Windows->Show("TropicalQuestStartWindow", ShowingQueueType::ReplaceServed, fill, startEnd.Closed());
}

void TropicalQuestFeatureController::StartPressed() {
    windowEvents.Clear();
    startEnd = nullptr;
    const bool isLate = competition && competition->ActiveTimeLeft() <= TimeSpan();
    if (!App().web.IsOnline() || !competition || isLate) {
        if (!competition && App().web.IsOnline())
            return LeaveForLevel(game, turn); // towards the level from which it runs
        turn(Shown::Something);
        App().web.IsOnline() ? game.ui.Windows->Hide() : ShowNoInternetText(game);
        return;
    }
    competition->StartChallenge();
    const Done goOn = [this] { ShowEventScreen(Mode::Info, [this] { turn(Shown::Something); }); };
    game.ui.Windows->Show("TropicalQuestSearchOpponentsWindow", [this, goOn](BaseFrame* frame) {
        auto* window = dynamic_cast<TropicalQuestPlayersWindow*>(frame);
        if (!window) return goOn();
        window->Show({save.Opponents, Engine::Translate("tropicalquest.search"), config.Data.InitialOpponentsCount,
                      "{0}/{1}", goOn});
    });
}

void TropicalQuestFeatureController::ShowEventScreen(Mode mode, Done onClosed) {
    if (mode == Mode::LostCompetition || mode == Mode::AfterLoseCompetition) competition->SetCheckedLoseState();
    game.ui.Windows->Show("TropicalQuestEventScreen", [this, mode, onClosed](BaseFrame* frame) {
        auto* screen = dynamic_cast<TropicalQuestEventScreen*>(frame);
        if (!screen) return onClosed ? onClosed() : void();
        screen->Setup(mode, *competition, TimeLeft(), onClosed);
        infoClick =
            screen->InfoPressed.Subscribe([this] { ShowNotice(*game.ui.Popups, "TropicalQuestInstructionsWindow"); });
    });
}

void TropicalQuestFeatureController::ShowNotice(FrameManager& layer, const char* name) {
    layer.Show(name, [this, &layer](BaseFrame* frame) {
        auto* window = dynamic_cast<CupStartWindow*>(frame);
        if (!window) return;
        Fill(*window);
        noticeClick = window->PlayPressed.Subscribe([&layer] { layer.Hide(); });
    });
}

/// Without a network the treasure waits.
void TropicalQuestFeatureController::GiveRewards(Done done) {
    if (!App().web.IsOnline()) return done ? done() : void();
    const Done pay = [this, done] {
        const int share = competition->GetFinalCashReward();
        competition->GiveFinalRewards();
        RefreshWidget();
        RewardsWindow::Open(game,
                            {.titleTerm = "tropicalquest.reward",
                             .rewards = {RewardInfo::HardCurrency(share)},
                             .window = "TropicalQuestRewardWindow"},
                            done);
    };
    game.ui.Popups->Show("TropicalQuestFinishRewardWindow", [this, pay](BaseFrame* frame) {
        auto* window = dynamic_cast<TropicalQuestPlayersWindow*>(frame);
        if (!window) return pay();
        auto others = save.Opponents;
        others.resize(std::min(others.size(), static_cast<std::size_t>(save.CurrentOpponentsCount)));
        window->Show(
            {std::move(others),
             Base::Format(Engine::Translate("tropicalquest.rewardswindow.youshare"), save.CurrentOpponentsCount),
             competition->GetFinalCashReward(), "{0}", pay});
    });
}

// --- while the player is away

void TropicalQuestFeatureController::RegisterPushNotifications() {
    if (!competition) return;
    const Base::DateTime now = game.now();
    const auto remind = [this](const char* what, Base::DateTime time) {
        Remind(std::string("lavaquest.pushnotification.") + what, time.As(Base::DateKind::Utc));
    };
    if (save.CurrentState == ActiveCompetition) {
        remind("fast", save.EndDate - TimeSpan::FromMinutes(15));
        remind("event_end", save.EndDate);
    } else if (save.CurrentState == Cooldown) {
        remind("event_started",
               save.WonLastCompetition ? competition->GetNextStartDate() : now + competition->LooseCooldownTimeLeft());
    } else {
        remind("event_started", save.EndDate);
    }
}

} // namespace Dodi
