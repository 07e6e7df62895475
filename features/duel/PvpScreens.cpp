#include "features/duel/PvpScreens.h"

#include "engine/content/Content.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "features/duel/PvpPlayerWidget.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::TimeSpan;
using Engine::App;
using FinishType = PvpFeature::FinishType;
using ButtonState = PvpDuelWindow::ButtonState;

constexpr const char* OpeningSound = "arena_duel_open_announce"; // of the duel's window

PvpScreens::PvpScreens(MainManager& game, PvpFeature& feature, const PvpConfig& config, PvpStorage& save)
    : DuelScreens(game), feature(feature), config(config), save(save) {
    events += feature.OnOpponentDealDamage.Subscribe([this](int playerScore, int opponentScore) {
        const bool isSeen = duelWindow && duelWindow->IsActive();
        if (isSeen || unseenDamage) return;
        unseenDamage = {playerScore, opponentScore};
        isDamageOld = false;
    });
    events += feature.OnEventTimeOut.Subscribe([this] { // who has no time now hears of it when he comes home
        const bool isBetweenDuels = this->feature.State() == PvpState::SearchingOpponent;
        if (isBetweenDuels && IsFreeAtHome(this->game) && !HasToWait()) newsAt = 0;
    });
    events += game.ui.Tabs->OnChangedTab.Subscribe([this](int) { // he has to see where he is
        if (newsAt || this->feature.State() == PvpState::DuelFinished) newsAt = App().clock.UnscaledNow() + 0.27;
    });
}

/// A blow that comes in a moment is shown together with this one.
bool PvpScreens::MayDisturb() const {
    const auto next = feature.NextDamage();
    const bool isNextNear = isDamageOld && next && *next - game.now() < TimeSpan::FromSeconds(6);
    const bool isInLevel = game.states.State() == GameState::Match3 && !game.states.IsStateSwitching() && isPlaying;
    const MetaScreen* screen = IsSettledAtHome(game) ? game.CurrentHome->Screen() : nullptr; // whatever tab he looks at
    const bool isAtHome = screen && game.states.IsNothingHappensInCurrentState(false) &&
                          screen->EndContentState() != EndContentMetaScreenState::InProgressRoomState;
    return App().web.IsOnline() && !isNextNear && (isInLevel || isAtHome);
}

/// Nobody knows it without a network. Otherwise it stands still while the player looks.
void PvpScreens::ShowOnlineCount() {
    const bool isOnline = App().web.IsOnline();
    if (std::exchange(wasOnline, isOnline) == isOnline) return;
    if (duelWindow && duelWindow->IsActive()) duelWindow->SetOnlinePlayersCountInfo(OnlineCount());
    if (auto* window = game.ui.FindActiveFrame<PvpAnnounceWindow>("PvpAnnounceWindow"))
        window->SetOnlineCount(OnlineCount());
}

void PvpScreens::Update() {
    ShowOnlineCount();
    shield.Update(unseenDamage.has_value());
    if (unseenDamage && MayDisturb()) {
        const Scores before = *unseenDamage;
        unseenDamage.reset();
        if (save.ActivePvp && save.ActivePvp->Duel) ShowDamage(before);
    } else if (unseenDamage) {
        isDamageOld = true;
    } else if (newsAt && App().clock.UnscaledNow() >= *newsAt) {
        newsAt.reset();
        const bool isFree = !playing.IsRunning() && IsFreeAtHome(game) && !HasToWait();
        if (isFree && App().web.IsOnline() && HasNews()) Begin();
    }
}

void PvpScreens::Close() {
    duelRoutine.Stop();
    CloseWindows({"PvpInfoWindow", "PvpDuelRewardWindow", "PvpChestRewardWindow", "PvpProgressWidgetPopup",
                  "PvpAnnounceWindow", "PvpDuelWindow", "PvpFinishWindow"});
    shield.Close();
}

void PvpScreens::Touched() {
    shield.HitsAreSeen();
    const bool hasDuel = feature.State() == PvpState::ActiveDuel || feature.State() == PvpState::DuelFinished;
    if (hasDuel && !App().web.IsOnline()) return ShowNoInternetText(game);
    Begin();
}

// --- what appears by itself

void PvpScreens::ShowNews(Engine::Completion<Shown> done) {
    newsAt.reset();
    App().web.IsOnline() && HasNews() ? Begin(std::move(done)) : done(Shown::Nothing);
}

/// That the event is over is no news for who plays the rounds after the last level.
bool PvpScreens::HasToWait() const {
    return feature.State() == PvpState::SearchingOpponent && !game.states.IsNothingHappensInCurrentState(true);
}

bool PvpScreens::IsAnnouncementDue() const {
    return feature.State() == PvpState::None || (!save.ActivePvp->IsAnnounced && !feature.IsEventTimeout());
}

bool PvpScreens::HasNews() const {
    if (feature.State() == PvpState::None) return false;
    const bool isOver = feature.State() == PvpState::SearchingOpponent && feature.IsEventTimeout();
    return IsAnnouncementDue() || isOver || feature.State() == PvpState::DuelFinished;
}

Engine::Routine PvpScreens::PlayOn() {
    if (IsAnnouncementDue()) {
        if (!(co_await Announce()).value_or(false)) co_return turn(Shown::Nothing); // it takes no other window's turn
        if (feature.State() == PvpState::None) co_return LeaveForLevel();
    }
    if (feature.State() == PvpState::SearchingOpponent && feature.IsEventTimeout()) {
        feature.FinishPvp();
        co_await ShowFinish(FinishType::TimeOut);
        co_return turn(Shown::Something);
    }
    if (feature.State() != PvpState::DuelFinished && !co_await CheckAvatar()) co_return turn(Shown::Something);
    if (feature.State() == PvpState::SearchingOpponent && !std::exchange(save.IsFirstInfoWindowShown, true)) {
        feature.Save();
        co_await Engine::Ask<>([this](auto answer) { ShowRules(answer); });
    }
    ending = FinishType::None;
    if ((co_await ShowDuel()).value_or(false)) co_return LeaveForLevel();
    if (const FinishType type = std::exchange(ending, FinishType::None); type != FinishType::None)
        co_await ShowFinish(type);
    turn(Shown::Something);
}

auto PvpScreens::Milestones() const -> std::vector<PvpProgressRewardsController::Milestone> {
    std::vector<PvpProgressRewardsController::Milestone> all;
    for (auto& reward : config.EventInfo.ProgressRewardsSettings)
        all.push_back({reward.WinsCount, feature.PrizeFor(reward)});
    return all;
}

std::optional<int> PvpScreens::OnlineCount() const {
    return App().web.IsOnline() ? std::optional(feature.OnlineCount()) : std::nullopt;
}

Engine::Ask<bool> PvpScreens::Announce() {
    const int level = feature.State() == PvpState::None ? config.StartEventTriggerData.Match3LevelIndex : 0;
    if (save.ActivePvp) save.ActivePvp->IsAnnounced = true;
    feature.Save();
    return AskIn<PvpAnnounceWindow, bool>("PvpAnnounceWindow", [this, level](PvpAnnounceWindow& window, auto answer) {
        window.SetInfo(Milestones(), level, OnlineCount());
        Base::Connections events;
        events += window.InfoPressed.Subscribe([this] { ShowRules(); });
        events += window.PlayPressed.Subscribe([answer] { answer(true); });
        return events;
    });
}

void PvpScreens::ShowRules(std::function<void()> onClosed) const {
    const auto fill = [this](PvpInfoWindow* window) {
        const auto count = config.EventInfo.DuelSettings.size();
        if (window) window->SetInfo(Base::Format(Engine::Translate("pvpnew.info_4"), count));
    };
    Open<PvpInfoWindow>(*game.ui.Popups, "PvpInfoWindow", fill, std::move(onClosed));
}

Engine::Ask<bool> PvpScreens::ShowFinish(FinishType type) {
    return AskIn<PvpFinishWindow, bool>("PvpFinishWindow", [this, type](PvpFinishWindow& window, auto&&) {
        const bool hasWon = type == FinishType::Win;
        const char* message = hasWon                        ? "pvpnew.finish.win"
                              : type == FinishType::TimeOut ? "pvpnew.finish.time"
                                                            : "pvpnew.finish.fail";
        window.SetInfo(player, message, hasWon);
        return Base::Connections();
    });
}

// --- the duel

std::function<std::string()> PvpScreens::TimeLeft() const {
    return lifetime.Guard([this] {
        const std::string time = GetTimeString(feature.DuelTimeLeft());
        return time.empty() ? std::string("00:00") : time;
    });
}

void PvpScreens::ShowSides(PvpPlayerWidget& left, PvpPlayerWidget& right, Scores scores) const {
    const int health = feature.ScoreToWin();
    left.Show(player);
    right.Show(feature.Opponent());
    left.SetHp(health - scores.opponent, health);
    right.SetHp(health - scores.player, health);
}

Engine::Ask<bool> PvpScreens::ShowDuel() {
    return AskIn<PvpDuelWindow, bool>("PvpDuelWindow", [this](PvpDuelWindow& window, auto answer) {
        duelWindow = &window;
        Base::Connections shown;
        if (!save.ActivePvp) {
            HideDuel(ending);
            return shown;
        }
        unseenDamage.reset();
        shield.HitsAreSeen();
        shield.ShowAtOnce();
        shown += window.PlayPressed.Subscribe(
            [this, answer] { feature.State() == PvpState::ActiveDuel ? answer(true) : void(isSearchWanted = true); });
        shown += window.InfoPressed.Subscribe([this] { ShowRules(); });
        Fill(save.ActivePvp->DuelWinsCount, save.ActivePvp->LivesCount);
        window.lives->BurstLost();
        isSearchWanted = feature.IsAutoSearchingOpponentMode();
        duelRoutine.Start(&window, [this] { return RunDuel(); });
        return shown;
    });
}

void PvpScreens::HideDuel(FinishType type) {
    ending = type;
    game.ui.HideActiveFrame(*duelWindow);
}

void PvpScreens::Fill(int wins, int lives) {
    const PvpSaveModel& event = *save.ActivePvp;
    PvpDuelWindow& window = *duelWindow;
    window.ResetState();
    window.SetDuelInfo(event.DuelIndex + 1, feature.PrizeFor(feature.GetCurrentDuelInfo()), TimeLeft());
    window.SetOnlinePlayersCountInfo(OnlineCount());
    window.lives->Show(lives, config.EventInfo.MaxLives);
    window.progressRewards->Show(Milestones(), event.ClaimedProgressRewardsCount, wins);
    window.BlockInput(false);
    if (event.Duel) {
        ShowSides(*window.player, *window.opponent,
                  {event.Duel->Player.LastSeenScore, event.Duel->Opponent.LastSeenScore});
        return window.SetButtonState(ButtonState::Play);
    }
    const int health = feature.ScoreToWin();
    window.player->Show(player);
    window.opponent->ShowStranger();
    window.opponent->SetHp(health, health);
    window.player->SetHp(health, health);
    window.player->HideHp();
    const bool isFirst = event.DuelIndex == 0 && lives == config.EventInfo.MaxLives;
    window.SetButtonState(isFirst ? ButtonState::Start : ButtonState::NewDuel);
}

/// Follows the duel for as long as the window is open. What happens meanwhile is heard as the window was.
Engine::Routine PvpScreens::RunDuel() {
    for (bool isOpen = false;; isOpen = true, co_await Engine::NextFrame()) {
        const PvpState state = feature.State();
        if (state == PvpState::DuelFinished) {
            if (isOpen) game.ui.SoundManager().Play(OpeningSound);
            co_await PlayFinish();
        } else if (state == PvpState::ActiveDuel) {
            if (App().web.IsOnline()) {
                co_await PlayDamages(isOpen);
                continue;
            }
            HideDuel();
            ShowNoInternetText(game);
        } else if (std::exchange(isSearchWanted, false)) {
            co_await Search();
        }
    }
}

Engine::Routine PvpScreens::Search() {
    if (const FinishType type = feature.GetFinishType(false); type != FinishType::None) {
        feature.FinishPvp();
        HideDuel(type);
        co_return;
    }
    if (!App().web.IsOnline()) {
        HideDuel();
        ShowNoInternetText(game);
        co_return;
    }
    App().haptics.Play(Engine::Haptic::Medium);
    duelWindow->BlockInput(true);
    duelWindow->SetButtonState(ButtonState::Searching);
    game.ui.SoundManager().Play("Pvp_ClickStart");
    co_await duelWindow->opponent->Search();
    feature.StartDuel();
    if (feature.State() != PvpState::ActiveDuel) { // nobody plays by these rules
        HideDuel();
        co_return;
    }
    Fill(save.ActivePvp->DuelWinsCount, save.ActivePvp->LivesCount);
    duelWindow->opponent->Reveal();
    duelWindow->player->RevealHp();
    PlaySound("arena_found_opponent");
    duelWindow->BlockInput(true);
    co_await Engine::Seconds(0.3);
    duelWindow->BlockInput(false);
}

/// Those since the player was last here.
Engine::Routine PvpScreens::PlayDamages(bool isOpen) {
    DuelSaveModel& duel = *save.ActivePvp->Duel;
    const auto [own, others] = CurrentScores();
    if (duel.Player.LastSeenScore == own && duel.Opponent.LastSeenScore == others) co_return;
    duel.Player.LastSeenScore = own;
    duel.Opponent.LastSeenScore = others;
    feature.Save();
    shield.HitsAreSeen();
    if (isOpen) {
        game.ui.SoundManager().Play(OpeningSound);
        duelWindow->lives->BurstLost();
    }
    const int health = feature.ScoreToWin();
    duelWindow->BlockInput(true);
    co_await duelWindow->PlayDamages(health - others, health - own, health);
    duelWindow->BlockInput(false);
}

/// Everything is settled before the player sees it.
Engine::Routine PvpScreens::PlayFinish() {
    PvpDuelWindow& window = *duelWindow;
    const bool isWin = feature.HasWon();
    const FinishType type = feature.GetFinishType(isWin);
    const PvpPackRewardInfo prize = feature.PrizeFor(feature.GetCurrentDuelInfo());
    const auto milestones = Milestones();
    const auto [own, others] = CurrentScores();
    const int health = feature.ScoreToWin();
    const bool isTimeOut = game.now() >= save.ActivePvp->Duel->EndTime; // also when somebody has won before
    const int wins = save.ActivePvp->DuelWinsCount, claimedBefore = save.ActivePvp->ClaimedProgressRewardsCount;
    Fill(wins - isWin, save.ActivePvp->LivesCount + !isWin);
    window.lives->BurstLost();
    window.ShowTime([left = TimeLeft()()] { return left; }); // the clock of the next one stands still
    window.BlockInput(true);
    if (isWin) {
        window.SetButtonState(ButtonState::None);
        feature.ClaimRewards();
    }
    const int claimed = save.ActivePvp->ClaimedProgressRewardsCount;
    ending = type;
    shield.Heal();
    type == FinishType::None ? feature.SetNextDuel() : feature.FinishPvp();

    isSearchWanted = false;
    co_await window.PlayDamages(isWin ? window.player->Hp() : health - others, health - own, health);
    co_await window.ShowWinner(isWin);
    const bool isOver = type != FinishType::None, isAutomatic = !isOver && feature.IsAutoSearchingOpponentMode();
    if (isWin) {
        const Base::Vector3 from = window.DuelReward().Reward().Object().Position();
        window.DuelReward().Hide();
        game.ui.SoundManager().Play("arena_win");
        window.Brighten();
        co_await HandOut(prize, from, true);
        co_await window.progressRewards->FillTo(wins);
        for (int i = claimedBefore; i < claimed; ++i) {
            auto& item = window.progressRewards->Item(i);
            item.Hide();
            co_await HandOut(milestones[static_cast<std::size_t>(i)].pack, item.Object().Position(), false);
            item.PlayClaimed();
        }
    } else {
        window.lives->AnimateDecreaseLive();
        if (isAutomatic) co_await Engine::Seconds(0.95);
    }
    if (!isWin && !isAutomatic) { // he sees how it has ended for as long as he wants to
        isOver ? window.SetButtonState(ButtonState::Finish) : window.SetDuelAgain(isTimeOut);
        window.BlockInput(false);
        co_await Engine::Until([this] { return std::exchange(isSearchWanted, false); });
        window.BlockInput(true);
    }
    if (isOver) {
        HideDuel(type);
        co_return;
    }
    if (isWin) {
        PlaySound("arena_win_sticker_disappear");
        window.SetButtonState(ButtonState::NewDuel); // for when the next one is there
    }
    window.opponent->ShowStranger();
    window.opponent->Refill();
    window.player->Heal();
    const int number = save.ActivePvp->DuelIndex + 1;
    const PvpPackRewardInfo& nextPrize = feature.PrizeFor(feature.GetCurrentDuelInfo());
    const Engine::RoutineHandle stepBack = window.StartRoutine(window.StepBack());
    if (!isWin) window.SetDuelInfo(number, nextPrize, TimeLeft());
    const Engine::RoutineHandle next =
        isWin ? window.StartRoutine(window.PlayNextDuel(number, nextPrize)) : Engine::RoutineHandle();
    if (!isWin || isAutomatic) { // he does not wait for them
        co_await Search();
        co_return;
    }
    co_await Engine::Until([&] { return !stepBack.IsRunning() && !next.IsRunning(); });
    Fill(wins, save.ActivePvp->LivesCount);
    window.BouncePlayButton(true);
}

/// All of it flies to the button of the next duel. A chest has a window of its own.
Engine::Routine PvpScreens::HandOut(FeatureRewardPackConfig pack, Base::Vector3 from, bool withMedal) {
    if (!withMedal || !pack.PackRewardViewId.empty() || pack.RewardInfos.size() != 1) {
        PaidRewards paid{"pvpnew.reward.chest", pack.RewardInfos, pack.PackRewardViewId};
        paid.from = from;
        paid.window = "PvpChestRewardWindow";
        co_await Engine::Ask<>([&](auto answer) {
            constexpr float GoesOnAfter = 1; // while the last ones still fly
            paid.taken = [&ui = game.ui, answer] { Engine::CallAfter(GoesOnAfter, ui, answer); };
            RewardsWindow::Open(game, paid, answer);
        });
        co_return;
    }
    const auto hidden = std::make_shared<Base::Connection>();
    co_await Engine::Ask<>([&](auto answer) {
        Open<PvpDuelRewardWindow>(*game.ui.Popups, "PvpDuelRewardWindow", [=, this](PvpDuelRewardWindow* window) {
            if (!window) return answer();
            if (!duelWindow || !duelWindow->IsActive()) return game.ui.HideActiveFrame(*window), answer();
            *hidden = window->OnHidden.Subscribe(answer);
            window->Show(pack.RewardInfos.front(), from, *duelWindow, player);
        });
    });
}

// --- in levels

void PvpScreens::ShowVersus(std::function<void()> done) {
    Open<PvpVersusWindow>(*game.ui.Windows, "PvpVersusWindow", [this, done = std::move(done)](PvpVersusWindow* window) {
        if (!window || !save.ActivePvp || !save.ActivePvp->Duel) return done();
        ShowSides(*window->localPlayerWidget, *window->opponentWidget, CurrentScores());
        window->Showup(done);
    });
}

void PvpScreens::ShowStanding(Engine::SceneObject& above) {
    const auto original = App().content.Load<PvpDuelTopWidget>(config.OnTopWidgetRef);
    if (!original) return;
    auto& top = Engine::Copy(*original, &above);
    ShowSides(*top.localPlayerWidget, *top.opponentWidget, CurrentScores());
    const int own = top.localPlayerWidget->Hp(), others = top.opponentWidget->Hp();
    // The bar only leans: it says who is ahead, not by how much.
    const float share = own < others ? 0.4f : own == others ? 0.5f : 0.6f;
    top.Display(own, others, share);
}

void PvpScreens::ShowDamage(Scores before) {
    shield.HitIsTold();
    const auto fill = [this, before](PvpProgressWidget* popup) {
        if (!popup || !save.ActivePvp || !save.ActivePvp->Duel) return;
        ShowSides(*popup->playerWidget, *popup->opponentWidget, before);
        const int health = feature.ScoreToWin();
        popup->Play(feature.PrizeFor(feature.GetCurrentDuelInfo()), health - feature.OpponentScore(), health);
    };
    Open<PvpProgressWidget>(*game.ui.Tutorials, "PvpProgressWidgetPopup", fill, lifetime.Guard([this] {
        if (feature.State() == PvpState::DuelFinished) newsAt = 0;
    }));
}

} // namespace Dodi
