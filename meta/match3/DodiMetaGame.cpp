/*
 * Carries an attempt at a level through the economy of the game. Notify() receives the events of
 * the level and hands them to StartLevel(), EndLevel() and FinishLevel() or to the base classes.
 * `run` holds the state of the attempt, from one StartLevel() to the next. A victory is paid and
 * saved by PredictCurrentLevelCompletionReward(), made exact by
 * AwardCurrentLevelCompletionReward(), and only then announced by EndLevel(true), while a defeat
 * is noted in EndLevel(false) itself.
 */
#include "meta/match3/DodiMetaGame.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/InTurn.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "meta/analytics/LevelAnalytics.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Backgrounds.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Puzzle::Match3::LevelMetaData;

namespace {

// No address gives no icon, and the content isn't asked.
DodiMetaGame::Icon LoadIcon(const std::string& address) {
    return address.empty() ? nullptr : Engine::App().content.Load<Engine::Sprite>(address);
}

// Null if the event is of another type, so that Notify() can test and use it in one condition.
template <class T>
const T* As(const Puzzle::Match3::IMatch3Event& event) {
    return dynamic_cast<const T*>(&event);
}

} // namespace

// In this list, `game` is the parameter: the base classes and LastRewardToPay are built before the
// member of that name. The struct holds references, so the managers behind it must outlive this
// object.
DodiMetaGame::DodiMetaGame(const Game& game)
    : LevelBoosters(game.boosters, game.currencies, game.progress), MovesOffers(game.currencies, game.features),
      LevelWindowsContent({.features = game.features,
                           .winStreak = game.winStreak,
                           .rewards = game.rewards,
                           .kinds = game.kinds,
                           .progress = game.progress,
                           .data = game.data,
                           .analytics = game.analytics}),
      LevelSoundSettings(game.settings), EventsInLevels(game.features, game.winStreak),
      LastRewardToPay(game.currencies), game(game) {}

// --- the current level

/// Returns the name and number of the current level with any `levelUid`, since levels ask about no other. In rounds of
/// a contest, the name has the number of the round, and LevelNumber is that of the campaign.
LevelMetaData DodiMetaGame::GetLevelData(const std::string& levelUid) const {
    const bool isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch;
    return {LevelName(game.progress.GetActiveBranchLevelNumber(), isRound), levelUid,
            game.progress.GetMainBranchLevelNumber()};
}

LevelMetaData DodiMetaGame::CurrentLevelData() const { return GetLevelData(game.campaign.CurrentLevelUid()); }

void DodiMetaGame::SetCurrentLevel(const std::string& levelUid) {
    constexpr int maxNumber = 100'000; // for branches without an end
    // Looks at the numbers from 1 on and takes the first one with this uid. The search ends at the
    // first number without a level, and for an unknown uid the progress stays as it is.
    for (int number = 1; number < maxNumber && !game.campaign.LevelUid(number).empty(); ++number)
        if (game.campaign.LevelUid(number) == levelUid) return game.progress.SetLevelNumber(number);
}

// --- currencies, lives and boosters

int DodiMetaGame::Money() const { return game.currencies.GetHardCurrency(); }
int DodiMetaGame::Energy() const { return game.currencies.GetSoftCurrency(); }

bool DodiMetaGame::ShowBank(int neededCoins, std::function<void()> onClosed) {
    // Asks for the money anew at each call, so coins bought meanwhile count. If 100 are needed, it
    // turns true at 100. For zero or a negative number, which stands for a bank opened by the
    // player, it is never true. It captures `this` and mustn't be called after this object is
    // gone.
    const auto hasEnough = [this, neededCoins] { return neededCoins > 0 && Money() >= neededCoins; };
    game.openBank(/*isOpenByUser*/ neededCoins < 0, hasEnough, std::move(onClosed));
    return true;
}

bool DodiMetaGame::IsHintEnabled() const { return game.settings.IsHintActive(); }

/// Rounds count until the time of their contest is over. Levels after its start level belong to it, too.
bool DodiMetaGame::MayPlayOn() const {
    // In a round, one contest with time left is enough. If no such feature is active, the answer
    // is no.
    if (game.progress.GetActiveBranch() != Match3Progress::MainBranch)
        return std::ranges::any_of(game.features.GetActiveFeatures<ILevelStartHandler>(),
                                   [](const auto* contest) { return !contest->IsOutOfTime(); });
    // A contest that isn't in progress blocks the levels after its start level: with start level
    // 200, level 200 may be played, but 201 may not. Without a contest, nothing is blocked.
    const int number = game.progress.GetMainBranchLevelNumber();
    return std::ranges::none_of(game.features.GetActiveFeatures<IEndContentEvent>(), [number](const auto* contest) {
        return !contest->IsInProgress() && number > contest->GetStartLevel();
    });
}

bool DodiMetaGame::HasWonKey() const {
    // Goes by the state of the contest alone, and is false if none is active.
    return std::ranges::any_of(game.features.GetActiveFeatures<IEndContentEvent>(), &IEndContentEvent::IsInProgress);
}

bool DodiMetaGame::MayTryAgain() {
    if (game.lives.CanPlay()) return true;
    // The offer is only started here. The answer is false whatever comes of it, so the caller has
    // to ask again after a purchase.
    game.sellLives();
    return false;
}

bool DodiMetaGame::SpendInGameBooster(InGameBoosterType type) {
    // If the booster can't be spent, neither the analytics nor the listeners of OnMoveSpent hear
    // of it.
    if (!game.boosters.TrySpendInGameBooster(type)) return false;
    game.levelAnalytics.BoosterUsed(type);
    OnMoveSpent.Raise();
    return true;
}

LevelMetaData DodiMetaGame::GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const {
    const auto* settings = game.boosters.Settings.Find(type);
    if (!settings) {
        Engine::Log::Warning(Base::Format("Not found settings for booster '{0}'", type));
        return {};
    }
    const int level = settings->LevelAllowedFrom;
    std::string uid = game.campaign.LevelUid(level);
    // Only logged: the caller still gets the name and the number, with an empty uid.
    if (uid.empty()) Engine::Log::Error("Can't find LevelMetaData for level number " + std::to_string(level));
    return {Base::Format("Level {0}", level), std::move(uid), level};
}

// --- input

bool DodiMetaGame::HandlesBackButton() const {
    const UiManager* ui = UiManager::Instance();
    return ui && ui->HandlesBackButton();
}

// --- the level

bool DodiMetaGame::AllowFinishSequence() const { return game.kinds.Current().type != Puzzle::Match3::LevelType::Bonus; }

// The first source with an address wins: the bank background on bank levels, then the features by
// priority, then the room where the player is. The result is null if there is no config for rooms
// either.
DodiMetaGame::Icon DodiMetaGame::GetCurrentLevelBackground() const {
    const auto* special = Match3SpecialBackgroundsConfig::Instance();
    const bool isBank = game.kinds.Current().type == Puzzle::Match3::LevelType::Bank;
    if (isBank && special && !special->BankBackground.empty()) return LoadIcon(special->BankBackground);
    for (const auto* feature : ByPriority<IMatch3BackgroundProvider>(game.features))
        if (const std::string address = feature->Match3Background(); !address.empty()) return LoadIcon(address);
    const auto* roomBackgrounds = Match3BackgroundsConfigDataCollection::Instance();
    return roomBackgrounds ? LoadIcon(roomBackgrounds->BackgroundOf(game.currentRoom())) : nullptr;
}

// --- rewards

Puzzle::Match3::LevelCompletionReward DodiMetaGame::GetCurrentLevelCompletionReward(int levelDifficulty) const {
    // The difficulty is the caller's, but the type is that of the level being played.
    return game.rewards.Of(levelDifficulty, Played().type);
}

/// Pays the reward as soon as the victory is certain, so that it isn't lost if the player closes the game during the
/// celebration. If it was paid before the bonus was known, pays the bonus.
void DodiMetaGame::PredictCurrentLevelCompletionReward(int newDifficulty, int bonusMoney) {
    if (run.paid) {
        // Compares whole sums, bonus included. If 50 coins are paid and the new sum is 70, 20 more
        // are added. If it is 40, nothing happens here, since only
        // AwardCurrentLevelCompletionReward() takes coins back.
        const int coins = GetCurrentLevelCompletionReward(newDifficulty).Money + bonusMoney;
        if (coins <= run.paid->coins) return;
        CorrectPaidCoins(coins);
        return Storage::Flush();
    }
    wonDifficulty = newDifficulty;
    // The result is recorded while the won level is still the current one. After
    // IncrementLevelNumber() below, CurrentLevelData() already describes the next level.
    game.progress.AddCurrentLevelData(Played().difficulty, game.now(), true);
    // Gives back the life that StartLevel() took. With unlimited lives there is nothing to return.
    if (!game.lives.IsInfinityLives()) game.lives.IncrementLives();
    game.progress.SetCurrentLevelAttempt(0);
    game.progress.IncrementLevelNumber();
    ++Match3Progress::Data().Match3LevelsPlayed;
    const auto reward = GetCurrentLevelCompletionReward(newDifficulty);
    // Must be set before FillPiggyBank(), which reads the coins from it. It also marks the attempt
    // as paid, so that a second call ends in the branch above.
    run.paid = RewardToPay{reward.Money + bonusMoney, reward.Energy};
    game.currencies.AddHardCurrency(run.paid->coins, ExpenseType::Free, "match3", false);
    game.currencies.AddSoftCurrency(run.paid->stars, false);
    FillPiggyBank();
    game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
        [&](auto& feature) { feature.CompleteMatch3(true, game.rewards.PointsFactor(newDifficulty)); });
    game.winStreak.LevelFinished(true);
    Storage::Flush(); // after all managers and features have noted the victory
}

/// Pays what the reward has brought beyond the coins that are paid already, or takes back what was too much.
void DodiMetaGame::CorrectPaidCoins(int coins) {
    // Needs `run.paid`. If 70 coins are paid and 50 are right, the difference is -20 and 20 are
    // taken back. The new sum is stored, so another call with the same sum finds a difference of
    // 0. Stars are not corrected.
    const int difference = coins - run.paid->coins;
    if (difference > 0)
        game.currencies.AddHardCurrency(difference, ExpenseType::Free, "match3", false);
    else
        game.currencies.TrySpendHardCurrency(-difference, "match3", false);
    run.paid->coins = coins;
    FillPiggyBank();
}

void DodiMetaGame::FillPiggyBank() {
    // Passes the whole sum of this attempt, not the last difference. If several features answer,
    // the last answer is kept for LastPiggyBankFill().
    game.features.ForeachActiveFeatures<IPiggyBank>(
        [this](auto& feature) { run.piggyBankFill = feature.FillPiggyBank(run.paid->coins); });
}

bool DodiMetaGame::AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    // Makes up for a victory that was never predicted. After this line `run.paid` is set, as
    // CorrectPaidCoins() requires.
    if (!run.paid) PredictCurrentLevelCompletionReward(levelDifficulty, bonusMoney);
    // Here the sum may also fall: if 50 coins and a bonus of 20 were paid and the bonus turns out
    // to be 10, 10 are taken back. This comes before LastRewardToPay is set, so that it gets the
    // final sum.
    CorrectPaidCoins(GetCurrentLevelCompletionReward(levelDifficulty).Money + bonusMoney);
    LastRewardToPay.Set(*run.paid);
    game.features.ForeachActiveFeatures<IMatch3FinalAwardHandler>(
        [&](auto& feature) { feature.AwardMatch3(true, game.rewards.PointsFactor(levelDifficulty)); });
    Storage::Flush();
    return true;
}

// --- events of the level

void DodiMetaGame::Notify(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
    // The branches are tried from top to bottom and the first match takes the event. If one event
    // type derives from another, the derived one has to be tested first.
    if (const auto* start = As<StartLevelEvent>(event)) {
        CustomDebug::Log("Notify: IStartLevelEvent");
        StartLevel(*start);
    } else if (const auto* finish = As<FinishLevelEvent>(event)) {
        CustomDebug::Log("Notify: IFinishLevelEvent");
        FinishLevel(*finish);
    } else if (As<LevelWinEvent>(event)) {
        CustomDebug::Log("Notify: ILevelWinEvent");
        EndLevel(true);
    } else if (As<LevelLoseEvent>(event)) {
        CustomDebug::Log("Notify: ILevelLoseEvent");
        EndLevel(false);
    } else if (As<EndPreGameActivity>(event)) {
        game.features.ForeachActiveFeatures<IMatch3PreGameActivityHandler>([](auto& f) { f.Match3GameplayStart(); });
    } else if (const auto* goals = As<GoalProgressEvent>(event)) {
        game.levelAnalytics.GoalsProgressed(*goals);
    } else if (const auto* offer = As<OutOfMovesShowEvent>(event)) {
        OfferShown(offer->Moves);
    } else if (const auto* continued = As<PlayContinuesEvent>(event)) {
        PlayContinues(continued->Moves);
    } else if (const auto* freeBooster = As<InfinityBoosterApplyEvent>(event)) {
        // Counted for the analytics only: no booster is taken from the player's stock here, and
        // OnMoveSpent isn't raised.
        game.levelAnalytics.BoosterUsed(freeBooster->BoosterType);
    } else if (As<BoosterUsedEvent>(event) || As<MoveSpentEvent>(event)) {
        OnMoveSpent.Raise();
    } else if (As<ActivateGuideEvent>(event)) {
        game.analytics.SendLevelEvent("m3_tutor_start");
    } else if (As<FinishedGuideEvent>(event)) {
        game.analytics.SendLevelEvent("m3_tutor_finish");
        OnMoveSpent.Raise();
    } else if (!Switch(event)) {
        // Gets what no branch above has matched and Switch() has turned down.
        Collect(event);
    }
}

void DodiMetaGame::StartLevel(const Puzzle::Match3::StartLevelValues& values) {
    // Has to come first: with `paid` left from the last attempt, a victory in this one would be
    // taken for paid already.
    run = {};
    BeginLevel({values.Difficulty, values.Type});
    BeginSales();
    game.progress.IncrementCurrentLevelAttempt();
    ClearCurrentGameStatistic();
    ForgetPoints();
    // Read before the life is taken and kept for the whole attempt, so HasEndlessLives() stays
    // true even if the unlimited time ends during the level.
    run.isFree = game.lives.IsInfinityLives();
    game.lives.DecrementLivesCount();
    game.multiplier.DecreaseAvailablePlaysCount();
    // Has to be done before LevelStarted() of the analytics, which reports these boosters.
    for (const StartBoosterType type : game.boosters.TakeBoostersToSpawn()) run.startBoosters[type] = 1;
    game.features.ForeachActiveFeatures<IPreEnterMatch3Handler>(
        [this](auto& feature) { feature.OnPreEnterMatch3(game.progress.GetActiveBranchLevelNumber()); });
    game.features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    game.winStreak.LevelStarted();
    game.levelAnalytics.LevelStarted(values, run.startBoosters);
    // Raised last, so listeners find the attempt fully set up.
    OnLevelStarted.Raise();
}

void DodiMetaGame::EndLevel(bool hasWon) {
    if (!hasWon) { // a victory was noted when it was paid
        game.progress.AddCurrentLevelData(Played().difficulty, game.now(), false);
        ClearCurrentGameStatistic();
        game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
            [&](auto& feature) { feature.CompleteMatch3(false, game.rewards.PointsFactor(Played().difficulty)); });
        ForgetPoints(); // points of a lost level don't count
        game.winStreak.LevelFinished(false);
        // Saves the defeat before OnMatch3LevelEnd is raised, so it is kept whatever the listeners
        // do.
        Storage::Flush();
    }
    game.boosters.ResetStartBoosterSelection(); // the player chooses again before the next level
    OnMatch3LevelEnd.Raise(hasWon);
}

void DodiMetaGame::FinishLevel(const Puzzle::Match3::FinishLevelValues& values) {
    // Only reports and leaves `run` alone, because a pause gets here, too, and the level goes on
    // after it. Without a paid victory, the coins are 0. Event points are multiplied: 12 collected
    // with a factor of 2 are reported as 24.
    game.levelAnalytics.LevelFinished(
        values, {.coins = run.paid ? run.paid->coins : 0,
                 .eventPoints = EventObjects.Total() * game.rewards.PointsFactor(Played().difficulty),
                 .factor = game.multiplier.MultiplierFactor(),
                 .bonusesOffered = SoldMoves().bonusesOffered,
                 .bonusesBought = SoldMoves().bonusesBought});
    OnMatch3LevelFinish.Raise(values.ReasonExit, values.LevelResult, values.TurnsLeft);
}

} // namespace Dodi
