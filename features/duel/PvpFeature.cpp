#include "features/duel/PvpFeature.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/notifications/PushNotifications.h"
#include "app/player/Players.h"
#include "base/Random.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/duel/PvpScreens.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

PvpFeature::PvpFeature(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config)
    : GameFeature("PvpFeature", game, config), leaderboards(leaderboards),
      screens(std::make_unique<PvpScreens>(game, *this, config, save)) {
    ChangeOnlineCount();
}

PvpFeature::~PvpFeature() = default;

// --- when it is

PvpConfig::Window PvpFeature::CurrentWindow() const {
    PvpConfig::Window window = config.CurrentWindow(game.now());
    static_cast<EventWindow&>(window) = OrAnyTime(window);
    return window;
}

bool PvpFeature::CanBeStarted(const TriggerData& trigger) const {
    if (CheatActivated()) return !config.EventInfo.DuelSettings.empty();
    const PvpConfig::Window window = CurrentWindow();
    const bool hasBeen = window.index == save.LastDateIndex && save.LastFinishPvpDate > window.Start &&
                         save.LastFinishPvpDate <= window.End();
    return !config.EventInfo.DuelSettings.empty() && window.CanBeStarted(game.now()) && !hasBeen && IsEnabled() &&
           game.progress.CurrentMatch3LevelIndex() >= trigger.Match3LevelIndex;
}

bool PvpFeature::IsAnnounced() const {
    if (State() != PvpState::None || CheatActivated() || CanBeStarted() || !CanBeStarted(config.UnlockTriggerData))
        return false;
    const auto* segment = FirstSegment(config.EnableFeatureSegments);
    return !segment || segment->IsEnable;
}

bool PvpFeature::IsNeedToBeActive() const {
    return State() != PvpState::None || CanBeStarted() || IsAnnounced() || CheatActivated();
}

std::vector<RunningEvent> PvpFeature::RunningEvents() {
    std::vector<RunningEvent> all;
    if (save.ActivePvp) all.push_back({save.ActivePvp->EndTime, CurrentWindow()});
    if (save.HasDuel()) all.push_back({Duel().EndTime, {.LongestMinutes = GetCurrentDuelInfo().DurationTime}});
    return all;
}

/// A duel that was begun in time is finished, whenever the player comes back.
void PvpFeature::Begin() {
    const auto& event = save.ActivePvp;
    const auto& duels = config.EventInfo.DuelSettings; // there may be fewer now: one that was begun is finished
    const bool isKnown = event && !duels.empty() && (event->Duel || event->DuelIndex < std::ssize(duels));
    if (isKnown && event->LivesCount > 0 && (event->Duel || !IsEventTimeout())) {
        if (event->Duel) RestoreDuel();
        return;
    }
    if (event) { // it was over before he came back, and nothing of it stays
        if (event->Duel) OpenLeaderboard(Duel().EndTime), CloseDuel();
        ++save.EventId;
    }
    save.ActivePvp.reset();
    MarkForSaving();
    if (CanBeStarted()) RunPvp();
}

void PvpFeature::End() {
    FinishPvp();
    screens->Close();
}

void PvpFeature::RunPvp() {
    const PvpConfig::Window window = CurrentWindow();
    save.ActivePvp = PvpSaveModel{.EndTime = window.End(), .LivesCount = config.EventInfo.MaxLives};
    save.LastDateIndex = window.index;
    save.LastFinishPvpDate = DateTime();
    isTimeOutDue = true;
    ChangeOnlineCount();
    TellPvp("pvp_event_start");
    MarkForSaving();
}

TimeSpan PvpFeature::EventTimeLeft() const {
    return IsEventTimeout() ? TimeSpan() : save.ActivePvp->EndTime - game.now();
}

auto PvpFeature::GetFinishType(bool isNextDuel) const -> FinishType {
    if (IsEventTimeout()) return FinishType::TimeOut;
    if (save.ActivePvp->LivesCount < 1) return FinishType::NotEnoughLives;
    const bool isLast = save.ActivePvp->DuelIndex + 1 >= std::ssize(config.EventInfo.DuelSettings);
    return isNextDuel && isLast ? FinishType::Win : FinishType::None;
}

void PvpFeature::FinishPvp() {
    if (State() == PvpState::None) return;
    TellPvp("pvp_event_finished", {{"stage", save.ActivePvp->DuelIndex + 1}, {"hp", lastHealth}});
    CloseDuel();
    ++save.EventId;
    save.LastFinishPvpDate = std::min(game.now(), save.ActivePvp->EndTime);
    save.ActivePvp.reset();
    MarkForSaving();
}

/// Once a second is enough.
void PvpFeature::Update() {
    screens->Update();
    untilOnlineChange -= App().clock.Delta();
    if (untilOnlineChange <= 0) ChangeOnlineCount();
    if (!updates.IsDue(game.now())) return;
    if (State() == PvpState::ActiveDuel) LookAtOpponent();
    if (State() == PvpState::ActiveDuel && DuelTimeLeft() <= TimeSpan()) FinishDuel();
    const bool isFighting = State() == PvpState::ActiveDuel || State() == PvpState::None;
    if (!isFighting && IsEventTimeout() && std::exchange(isTimeOutDue, false)) OnEventTimeOut.Raise();
}

/// How many are online goes along: alone it is no progress to be sent to the player's other devices.
void PvpFeature::MarkForSaving() const {
    save.LastOnlinePlayersCount = onlineCount;
    GameFeature::MarkForSaving();
}

void PvpFeature::ChangeOnlineCount() {
    constexpr int most = 9'896'935;
    const auto& online = config.FakeOnline;
    int& count = onlineCount;
    const int step = online.changePlayersCountValue;
    count = count == 0 ? App().random.Whole(online.minOnlinePlayersCount, online.maxOnlinePlayersCount)
                       : std::clamp(count + App().random.Whole(-step, step), 0, most);
    untilOnlineChange = online.changeOnlineSecondsDelay;
}

// --- for developers

void PvpFeature::ForceStart() {
    const bool wasRunning = save.ActivePvp.has_value();
    GameFeature::ForceStart();
    if (!Activated() || !save.ActivePvp) return;
    if (wasRunning) {
        CloseDuel();
        RunPvp();
    }
    save.ActivePvp->EndTime =
        game.now() + TimeSpan::FromMinutes(config.CurrentWindow(game.now()).DurationMinutes); // all of it
    screens->Shield().ComeHome();
}

void PvpFeature::AddScore_ByCheats(int score) {
    StartDuel();
    AddScoreForLocalPlayer(true, score, 1, true);
}

void PvpFeature::CompleteEvent_ByCheats() {
    if (save.ActivePvp) save.ActivePvp->EndTime = game.now();
    MarkForSaving();
}

std::vector<DeveloperCommand> PvpFeature::DeveloperCommands() {
    std::vector<DeveloperCommand> all{{"Ends in a minute", [this] { SetMinuteBeforeFinish(); }},
                                      {"Finish", [this] { End(); }},
                                      {"Win the duel", [this] { FinishDuel_ByCheats(true); }},
                                      {"Lose the duel", [this] { FinishDuel_ByCheats(false); }},
                                      {"Be hit", [this] { AddScoreForOpponent(10); }},
                                      {"Search by itself", [this] { SetAutoSearchingMode(!isAutoSearching); }},
                                      {"Forget all duels", [this] { Reset_ByCheats(); }}};
    for (int duel = 1; duel <= std::ssize(config.EventInfo.DuelSettings); ++duel)
        all.push_back({Base::Format("Duel {0}", duel), [this, duel] { SetDuelNumber(duel); }});
    return all;
}

void PvpFeature::FinishDuel_ByCheats(bool isForceWin) {
    if (State() != PvpState::ActiveDuel || !leaderboard) return;
    const std::string& winner = isForceWin ? Duel().Player.UserId : Duel().Opponent.UserId;
    leaderboard->SetScore(winner, ScoreToWin());
    CheckDuelWinner();
}

void PvpFeature::AddScoreForOpponent(int scoreAmount) {
    if (State() == PvpState::ActiveDuel && leaderboard) leaderboard->SubmitScore(Duel().Opponent.UserId, scoreAmount);
}

void PvpFeature::SetDuelNumber(int duelNumber) {
    if (!save.ActivePvp) return;
    const int last = static_cast<int>(config.EventInfo.DuelSettings.size()) - 1;
    save.ActivePvp->DuelIndex = std::clamp(duelNumber - 1, 0, std::max(last, 0));
    MarkForSaving();
}

void PvpFeature::Reset_ByCheats() {
    End();
    save = {};
    MarkForSaving();
    screens->Shield().Refresh();
}

void PvpFeature::SetMinuteBeforeFinish() {
    if (save.ActivePvp) save.ActivePvp->EndTime = game.now() + TimeSpan::FromMinutes(1);
    MarkForSaving();
}

// --- the duel

const PvpDuelInfo& PvpFeature::GetCurrentDuelInfo() const {
    static const PvpDuelInfo none;
    const auto& all = config.EventInfo.DuelSettings;
    if (all.empty()) return none;
    const int index = save.ActivePvp ? save.ActivePvp->DuelIndex : 0;
    return all[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(all.size()) - 1))];
}

TimeSpan PvpFeature::DuelTimeLeft() const {
    if (!save.ActivePvp) return {};
    if (!save.ActivePvp->Duel) return TimeSpan::FromMinutes(GetCurrentDuelInfo().DurationTime);
    const DateTime until = State() == PvpState::ActiveDuel ? game.now() : Duel().FinishedTime;
    return std::max(Duel().EndTime - until, TimeSpan());
}

int PvpFeature::PlayerScore() const { return leaderboard ? leaderboard->GetPlayer().score : 0; }

int PvpFeature::OpponentScore() const { return leaderboard ? leaderboard->GetPlayer(Duel().Opponent.UserId).score : 0; }

BotPlayer PvpFeature::Opponent() const {
    const BotPlayer bot = leaderboards.Bots().GetOrCreateBot(Duel().Opponent.UserId);
    return {bot.UserId(), bot.Name(), Duel().OpponentAvatarId, bot.PlayerFrameColor(), bot.PlayerNameColor()};
}

const PvpPackRewardInfo& PvpFeature::PrizeFor(const PvpPrize& prize) const {
    const auto* segment = FirstSegment(prize.PackRewardSegmentations);
    return segment ? segment->PackRewardInfo : prize.PackRewardInfo;
}

std::vector<PvpMilestone> PvpFeature::Milestones() const {
    std::vector<PvpMilestone> all;
    for (auto& reward : config.EventInfo.ProgressRewardsSettings) all.push_back({reward.WinsCount, PrizeFor(reward)});
    return all;
}

std::optional<DateTime> PvpFeature::NextDamage() const {
    return leaderboard ? leaderboard->NextRefresh() : std::nullopt;
}

/// Whoever has won several times in a row meets better opponents, until they are of another kind anyway.
void PvpFeature::OpenLeaderboard(DateTime end) {
    const PvpDuelInfo& duel = GetCurrentDuelInfo();
    leaderboard =
        leaderboards.InitializeLeaderboard(duel.LeaderboardId, {end - TimeSpan::FromMinutes(duel.DurationTime), end});
    if (!leaderboard) return;
    PvpSaveModel& event = *save.ActivePvp;
    leaderboard->SetDifficulty(event.DuelIndex + 1, 0);
    leaderboard->SetScoreToWin(ScoreToWin());
    const auto* rules = leaderboard->GetLogicInfoByDifficulty();
    const int range = rules ? rules->levelRangeDifficulty.startRange : -1;
    if (event.LeaderboardDifficultyRangeMin != range) event.MetaGameWinsTimesCount = 0;
    event.LeaderboardDifficultyRangeMin = range;
}

void PvpFeature::SetOpponentMode() const {
    if (leaderboard)
        leaderboard->SetForceWinsToBreakthroughsCount(Duel().Opponent.UserId, save.ActivePvp->MetaGameWinsTimesCount);
}

/// One who is there already, or a new one.
std::string PvpFeature::FindOpponent() const {
    if (!leaderboard) return "0";
    const auto isOther = [](auto& one) { return one.userId != LocalLeaderboard::PlayerId(); };
    const auto& all = leaderboard->LivePlayers();
    const auto other = std::ranges::find_if(all, isOther);
    return other == all.end() ? std::to_string(leaderboard->GetNextBotIndex()) : other->userId;
}

void PvpFeature::StartDuel() {
    if (State() != PvpState::SearchingOpponent || !leaderboards.Knows(GetCurrentDuelInfo().LeaderboardId)) return;
    PvpSaveModel& event = *save.ActivePvp;
    const DateTime end = game.now() + TimeSpan::FromMinutes(GetCurrentDuelInfo().DurationTime);
    if (const auto& id = GetCurrentDuelInfo().LeaderboardId; leaderboards.GetLeaderboardInstance(id))
        leaderboards.DisposeLeaderboard(id);
    OpenLeaderboard(end);

    constexpr std::size_t mostRemembered = 15;
    auto& used = event.UsedOpponentAvatarIds;
    auto faces = OpponentFaces();
    if (used.size() >= mostRemembered) used.clear();
    std::erase_if(faces, [&](auto& face) { return std::ranges::find(used, face) != used.end(); });

    const std::string opponent = FindOpponent();
    event.Duel = DuelSaveModel{.EndTime = end,
                               .Player = {LocalLeaderboard::PlayerId()},
                               .Opponent = {opponent},
                               .OpponentAvatarId = App().random.Pick(faces)};
    event.IsLastLose = false;
    if (leaderboard) {
        for (auto& side : {opponent, LocalLeaderboard::PlayerId()}) leaderboard->SetScore(side, 0);
        leaderboard->SubmitPlayerScore(0);
    }
    SetOpponentMode();
    lastPlayerScore = lastOpponentScore = levelScore = 0;
    lastHealth = ScoreToWin();
    MarkForSaving();
    const auto* rules = leaderboard ? leaderboard->GetLogicInfoByDifficulty() : nullptr;
    const bool isHard = rules && !rules->botLogics.empty() &&
                        event.MetaGameWinsTimesCount >= rules->botLogics.front().winsToBreakthroughsCount;
    TellPvp("pvp_duel_start", {{"stage", event.DuelIndex + 1}, {"hp", lastHealth}, {"is_hard_mode", isHard}});
}

void PvpFeature::RestoreDuel() {
    OpenLeaderboard(Duel().EndTime);
    if (State() == PvpState::ActiveDuel && !leaderboard) { // nobody plays by its rules any more
        CloseDuel();
        return MarkForSaving();
    }
    RememberScores();
    lastOpponentScore = OpponentScore();
    if (State() == PvpState::ActiveDuel) {
        SetOpponentMode();
        const int winsInRow = save.ActivePvp->MetaGameWinsTimesCount;
        CheckDuelWinner();
        save.ActivePvp->MetaGameWinsTimesCount = winsInRow; // he was not there
    } else if (leaderboard) {
        leaderboard->SetRunning(false);
    }
}

void PvpFeature::CheckDuelWinner() {
    if (std::max(PlayerScore(), OpponentScore()) >= ScoreToWin()) FinishDuel();
}

/// Who is ahead has won, and the player when nobody is.
void PvpFeature::FinishDuel() {
    PvpSaveModel& event = *save.ActivePvp;
    if (leaderboard) leaderboard->Settle();
    const bool isWin = PlayerScore() >= OpponentScore();
    event.MetaGameWinsTimesCount = isWin ? event.MetaGameWinsTimesCount + 1 : 0;
    event.UsedOpponentAvatarIds.push_back(Duel().OpponentAvatarId);
    event.IsLastLose = !isWin;
    event.DuelWinsCount += isWin;
    event.LivesCount -= !isWin;
    save.Wins += isWin;
    Duel().PlayerWinnerId = isWin ? Duel().Player.UserId : Duel().Opponent.UserId;
    Duel().FinishedTime = game.now();
    MarkForSaving();
    TellPvp("pvp_duel_finish", {{"stage", event.DuelIndex + 1},
                                {"hp", lastHealth},
                                {"duel_result", isWin ? 1 : 0},
                                {"armor", event.LivesCount}});
}

void PvpFeature::CloseDuel() {
    if (leaderboard) leaderboards.DisposeLeaderboard(leaderboard->Id());
    leaderboard = nullptr;
    save.ActivePvp->Duel.reset();
}

void PvpFeature::AddScoreForLocalPlayer(bool isWin, int score, int multiplyScoreFactor, bool isSkipBotLogic) {
    if (State() != PvpState::ActiveDuel || !leaderboard) return;
    if (isWin) {
        leaderboard->SubmitPlayerScore(score);
        RememberScores();
        TellHit(score);
    }
    if (isSkipBotLogic || PlayerScore() >= ScoreToWin()) return CheckDuelWinner();
    leaderboard->RefreshLeaderboard(isWin, multiplyScoreFactor);
    LookAtOpponent();
}

void PvpFeature::RememberScores() {
    lastPlayerScore = PlayerScore();
    lastHealth = Health();
}

void PvpFeature::TellHit(int score) const {
    if (score > 0)
        TellPvp("pvp_duel_damage", {{"hp", lastHealth},
                                    {"opponent_hp", ScoreToWin() - lastPlayerScore},
                                    {"damage", score},
                                    {"damage_side", "player"}});
}

/// He may have scored. Without a network nobody sees it.
void PvpFeature::LookAtOpponent() {
    CheckDuelWinner();
    const int playerBefore = lastPlayerScore;
    RememberScores();
    const int opponentBefore = std::exchange(lastOpponentScore, OpponentScore());
    const int rise = lastOpponentScore - opponentBefore;
    if (rise <= 0) return;
    OnOpponentDealDamage.Raise(playerBefore, opponentBefore);
    TellPvp("pvp_duel_damage", {{"hp", lastHealth},
                                {"opponent_hp", ScoreToWin() - lastPlayerScore},
                                {"damage", rise},
                                {"damage_side", "bot"}});
}

bool PvpFeature::HasWon() const {
    return State() == PvpState::DuelFinished && Duel().PlayerWinnerId == Duel().Player.UserId;
}

void PvpFeature::ClaimRewards() {
    PvpSaveModel& event = *save.ActivePvp;
    game.rewards.ApplyRewards(PrizeFor(GetCurrentDuelInfo()).RewardInfos, "ArenaDuelReward");
    const auto& chests = config.EventInfo.ProgressRewardsSettings;
    while (event.ClaimedProgressRewardsCount < std::ssize(chests)) {
        const auto& chest = chests[static_cast<std::size_t>(event.ClaimedProgressRewardsCount)];
        if (chest.WinsCount > event.DuelWinsCount) break;
        ++event.ClaimedProgressRewardsCount;
        game.rewards.ApplyRewards(PrizeFor(chest).RewardInfos, "ArenaChestRewards");
        TellPvp("pvp_bonus_received",
                {{"stage", event.DuelIndex + 1}, {"bonus_number", event.ClaimedProgressRewardsCount}});
    }
    MarkForSaving();
}

void PvpFeature::SetNextDuel() {
    const bool isNext = HasWon();
    if (isNext && save.ActivePvp->DuelIndex + 1 >= std::ssize(config.EventInfo.DuelSettings))
        return Engine::Log::Error("All duels of pvp is passed!");
    CloseDuel();
    save.ActivePvp->DuelIndex += isNext;
    MarkForSaving();
}

// --- levels

/// What is certain counts at once: many leave the game while a victory is celebrated. That brings the rest.
void PvpFeature::CompleteMatch3(bool isWin, int pointsFactor) {
    screens->SetPlaying(false);
    const int points = game.match3.PvpDuelScore.TakeNew(this);
    const bool isFighting = State() == PvpState::ActiveDuel && leaderboard;
    levelScore = 0;
    if (!isWin) latePoints = 0;
    if (isWin && !isFighting && isDuelLevel) latePoints += points;
    if (!isWin || !isFighting) return;
    levelScore = untoldScore = (points + std::exchange(latePoints, 0)) * pointsFactor;
    leaderboard->SubmitPlayerScore(levelScore); // also nothing at all: the opponent waits for the next level
    RememberScores();
    if (lastPlayerScore >= ScoreToWin()) TellHit(std::exchange(untoldScore, 0));
    CheckDuelWinner();
}

void PvpFeature::AwardMatch3(bool, int pointsFactor) {
    const int more = game.match3.PvpDuelScore.TakeNew(this);
    const bool isFighting = State() == PvpState::ActiveDuel && leaderboard;
    const bool hasJustWon = levelScore > 0 && HasWon(); // the duel, with this level
    if (more > 0 && (isFighting || hasJustWon)) {
        untoldScore += more * pointsFactor;
        leaderboard->ResubmitPlayerScore(levelScore += more * pointsFactor);
        RememberScores();
    } else if (isDuelLevel) {
        latePoints += more;
    }
    TellHit(std::exchange(untoldScore, 0));
    if (isFighting) CheckDuelWinner();
}

std::shared_ptr<Engine::Sprite> PvpFeature::CollectionItemIcon() const {
    return IsPvpEvent() ? App().content.Load<Engine::Sprite>(config.ItemToShieldRef) : nullptr;
}

void PvpFeature::Match3GameplayStart() { screens->SetPlaying(true); }
void PvpFeature::ShowVersus(std::function<void()> done) { screens->ShowVersus(std::move(done)); }

bool PvpFeature::ShowStanding(Engine::SceneObject& above) {
    if (!save.HasDuel() || !App().web.IsOnline()) return false;
    screens->ShowStanding(above);
    return true;
}

std::unique_ptr<Puzzle::Match3::LevelLoss> PvpFeature::LoseItemInfo() const {
    const int all = game.match3.PvpDuelScore.All() + latePoints;
    if (State() != PvpState::ActiveDuel || all == 0) return nullptr;
    const int points = all * game.levelRewards.PointsFactor(game.levels.CurrentDifficulty());
    return std::make_unique<Puzzle::Match3::LevelLoss>(
        Puzzle::Match3::LevelLoss{.Icon = App().content.Load<Engine::Sprite>(config.ItemToShieldRef),
                                  .Amount = std::to_string(points),
                                  .Name = "pvpnew.lose.name",
                                  .Priority = config.LoseInfoPriority,
                                  .View = config.LoseInfoControl});
}

// --- at home

IUnlockable& PvpFeature::Unlockable() { return screens->Shield().Unlockable(); }
void PvpFeature::RefreshWidget() { screens->Shield().Refresh(); }

void PvpFeature::EnterMeta(GameState) {
    if (State() == PvpState::None && CanBeStarted()) RunPvp();
    screens->Shield().ComeHome();
}

bool PvpFeature::HasEndLevelAnimation() const { return screens->Shield().HasPointsToShow(levelScore); }

void PvpFeature::PlayEndLevelAnimation(Engine::Completion<> done) {
    screens->Shield().PlayPoints(std::exchange(levelScore, 0), std::move(done));
}

int PvpFeature::GetPriority() const {
    const bool hasEnded =
        State() == PvpState::DuelFinished || (State() == PvpState::SearchingOpponent && IsEventTimeout());
    return hasEnded ? config.ShowPriority : config.ShowDamagePriority;
}

void PvpFeature::PostStart(GameState, Engine::Completion<Shown> done) { screens->ShowNews(std::move(done)); }

// --- what others are told

void PvpFeature::TellPvp(const char* event, std::initializer_list<std::pair<const char*, Engine::Json>> values) const {
    const std::string_view what = event;
    const bool isShort = what == "pvp_duel_damage" || what == "pvp_bonus_received";
    Engine::Json json = Engine::Json::Object({{"event_id", save.EventId}});
    json.Merge(game.analytics.Begin({.uid = false, .quest = !isShort}));
    for (auto& [name, value] : values) json.Append(name, value);
    game.analytics.SendEvent(event, json);
}

/// The opponent's name may stand in the text.
void PvpFeature::Remind(const char* key, DateTime time, DateTime tooLate) const {
    const auto* texts = config.PushNotificationsConfig.Find(key);
    if (time < game.now() || !texts) return;
    const std::string name = save.ActivePvp->Duel ? Opponent().Name() : "";
    const auto say = [&](auto& term) { return Base::Format(Engine::Translate(term), name); };
    game.notifications.Register(key, say(texts->TitleKey), say(texts->TextKey), time, 1, tooLate);
}

void PvpFeature::RegisterPushNotifications() {
    if (State() == PvpState::None) return;
    if (State() == PvpState::ActiveDuel) {
        const DateTime end = Duel().EndTime;
        if (const auto next = NextDamage()) Remind("arena.pushnotification.player_damaged", *next, end);
        if (PlayerScore() < OpponentScore()) Remind("arena.pushnotification.failed_duel", end);
        Remind("arena.pushnotification.ten_minutes_before_finish_duel", end - TimeSpan::FromMinutes(10), end);
        if (PlayerScore() * 10 >= ScoreToWin() * 7)
            Remind("arena.pushnotification.almost_killed_opponent", end - TimeSpan::FromMinutes(5), end);
    }
    const DateTime end = save.ActivePvp->EndTime;
    Remind("arena.pushnotification.one_hour_finish_event", end - TimeSpan::FromHours(1), end);
}

} // namespace Dodi
