#include "meta/match3/DodiMetaGame.h"

#include "app/configs/AbTestConfigs.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/pieces/Seeker.h"
#include "meta/match3/Match3Backgrounds.h"
#include "meta/screens/OfferStrip.h"
#include "meta/screens/WinStreak.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "puzzle/levels/LevelRepository.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Engine::Json;
using Puzzle::Match3::AdditionalStepsLot;
using Puzzle::Match3::LevelMetaData;

namespace {

constexpr int MostExtraSteps = 2; // that keep the player from his next try

DodiMetaGame::Icon LoadIcon(const std::string& address) {
    return address.empty() ? nullptr : Engine::App().content.Load<Engine::Sprite>(address);
}

int At(const std::vector<std::int32_t>& values, int index, int otherwise) {
    const auto place = static_cast<std::size_t>(index);
    return place < values.size() ? values[place] : otherwise;
}

template <class T>
const T* As(const Puzzle::Match3::IMatch3Event& event) {
    return dynamic_cast<const T*>(&event);
}

template <class Map>
std::string ToJsonText(const Map& values) {
    Json json = Json::Object();
    for (auto& [name, value] : values) json.Append(name, value);
    return json.ToText();
}

} // namespace

void OutOfMovesEconomicsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("movesDatas", movesDatas);
}

void Match3MetaConfig::Describe(Base::Fields& f) {
    f("coinRewards", coinRewards)("difficultyFactor", difficultyFactor)("firstLevelWithCoins", firstLevelWithCoins);
}

DodiMetaGame::DodiMetaGame(const Game& game, const Match3MetaConfig& config) : game(game), config(config) {}

// --- which level

std::string DodiMetaGame::GetLevelUid(int number) const {
    const bool isEndless = EndlessRounds.chooseLevel && game.progress.ActiveBranch() == EndlessRounds.branch;
    auto* chain = game.levels.TryGetChain(isEndless ? EndlessRounds.chain : game.progress.ActiveBranch());
    const auto* test = Match3FutureRemoteConfig::Instance();
    const bool hasOwn = test && test->Chain != Match3FutureRemoteConfig::Match3DefaultChain;
    for (const std::string& name : {hasOwn ? test->Chain : "main", std::string("main"), std::string("test")})
        if (!chain) chain = game.levels.TryGetChain(name);
    if (isEndless && chain) number = EndlessRounds.chooseLevel(number, static_cast<int>(chain->Levels().size()));
    const auto index = static_cast<std::size_t>(std::max(number, 1) - 1);
    return chain && index < chain->Levels().size() ? chain->Levels()[index].Uid() : "";
}

LevelMetaData DodiMetaGame::GetLevelData(const std::string& levelUid) const {
    const int number = game.progress.GetActiveBranchLevelNumber();
    const bool isRound = game.progress.ActiveBranch() != Match3Progress::MainBranch;
    const std::string name = Engine::App().languages.GetLocalizedText(isRound ? "endcontent.round" : "Level");
    return {Base::Format(name, number), levelUid, number};
}

LevelMetaData DodiMetaGame::CurrentLevelData() const {
    return GetLevelData(GetLevelUid(game.progress.GetActiveBranchLevelNumber()));
}

void DodiMetaGame::SetCurrentLevel(const std::string& levelUid) {
    constexpr int most = 100'000; // rounds have no end
    for (int number = 1; number < most && !GetLevelUid(number).empty(); ++number)
        if (GetLevelUid(number) == levelUid) return game.progress.SetLevelNumber(number);
}

// --- what the player has

int DodiMetaGame::Money() const { return game.currencies.GetHardCurrency(); }
int DodiMetaGame::Energy() const { return game.currencies.GetSoftCurrency(); }

template <class Booster>
bool DodiMetaGame::Buy(Booster type) {
    const auto* offer = game.boosters.Settings.Find(type);
    if (!offer || !game.currencies.TrySpendHardCurrency(offer->Price, "match3")) return false;
    if constexpr (std::is_same_v<Booster, StartBoosterType>)
        game.boosters.AddStartBoostersCount(type, offer->PackSize, ExpenseType::Paid, "BuyBoostersWindow");
    else
        game.boosters.AddInGameBooster(type, offer->PackSize, ExpenseType::Paid, "BuyBoostersWindow");
    NeedRefresh.Raise();
    return true;
}

int DodiMetaGame::GetStateBoostersNumber(StartBoosterType type) const {
    return game.boosters.GetStartBoostersCount(type);
}

auto DodiMetaGame::GetStartBoosterLotInfo(StartBoosterType type) const -> LotInfo<StartBoosterType> {
    const auto* offer = game.boosters.Settings.Find(type);
    return {type, !game.boosters.IsLocked(type), offer ? offer->PackSize : 0, offer ? offer->Price : 0};
}

Puzzle::Match3::StartBoosterNote DodiMetaGame::GetStartBoosterNote(StartBoosterType type) const {
    const auto* own = game.boosters.Settings.Find(type);
    if (game.boosters.IsLocked(type)) return {own ? own->LevelAllowedFrom : 0, ""};
    return {0, GetTimeString(game.boosters.InfinityTimeLeft(type))};
}

bool DodiMetaGame::BuyStartBooster(StartBoosterType type) { return Buy(type); }

DodiMetaGame::Icon DodiMetaGame::GetStartBoosterIcon(StartBoosterType type, bool) const {
    const auto* own = game.boosters.Settings.Find(type);
    return own ? LoadIcon(own->Icon) : nullptr;
}

bool DodiMetaGame::IsStartBoosterSelected(StartBoosterType type) const { return game.boosters.IsSelected(type); }
void DodiMetaGame::SelectStartBooster(StartBoosterType type, bool isSelected) {
    game.boosters.SelectStartBooster(type, isSelected);
}

int DodiMetaGame::GetInGameBoosterNumber(InGameBoosterType type) const {
    return game.boosters.GetInGameBoosterCount(type);
}

auto DodiMetaGame::GetInGameBoosterLotInfo(InGameBoosterType type) const -> LotInfo<InGameBoosterType> {
    const auto* offer = game.boosters.Settings.Find(type);
    return {type, offer != nullptr, offer ? offer->PackSize : 0, offer ? offer->Price : 0};
}

bool DodiMetaGame::BuyInGameBooster(InGameBoosterType type) { return Buy(type); }

bool DodiMetaGame::SpendInGameBooster(InGameBoosterType type) {
    if (!game.boosters.TrySpendInGameBooster(type)) return false;
    ++boostersUsed[std::string(Base::NameOf(type))];
    OnMoveSpent.Raise();
    NeedRefresh.Raise();
    return true;
}

LevelMetaData DodiMetaGame::GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const {
    const auto* own = game.boosters.Settings.Find(type);
    if (!own) return {};
    return {Base::Format("Level {0}", own->LevelAllowedFrom), GetLevelUid(own->LevelAllowedFrom),
            own->LevelAllowedFrom};
}

DodiMetaGame::Icon DodiMetaGame::GetInGameBoosterIcon(InGameBoosterType type, bool) const {
    const auto* own = game.boosters.Settings.Find(type);
    return own ? LoadIcon(own->Icon) : nullptr;
}

DodiMetaGame::Icon DodiMetaGame::GetInGameBoosterShadow(InGameBoosterType type) const {
    const auto* own = game.boosters.Settings.Find(type);
    return own ? LoadIcon(own->Shadow) : nullptr;
}

DodiMetaGame::Icon DodiMetaGame::GetInGameBonusSprite(Puzzle::Match3::InGameBonusType type) const {
    return GetStartBoosterIcon(static_cast<StartBoosterType>(type), true);
}

// --- the level

int DodiMetaGame::GetAdditionalMovesOnStart() const {
    int moves = 0;
    for (const auto* feature : game.features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
        moves += std::max(feature->GetAdditionalMoves(), 0);
    return moves;
}

int DodiMetaGame::GetReducedMovesOnStart() const {
    int moves = 0;
    for (const auto* feature : game.features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
        moves += std::max(-feature->GetAdditionalMoves(), 0) + feature->GetReduceMoves();
    return moves;
}

DodiMetaGame::Icon DodiMetaGame::GetCurrentLevelBackground() const {
    const auto* special = Match3SpecialBackgroundsConfig::Instance();
    if (special && !special->BankBackground.empty() && IsBankNext()) return LoadIcon(special->BankBackground);
    for (const auto* feature : game.features.GetActiveFeatures<IMatch3BackgroundProvider>())
        if (const std::string own = feature->Match3Background(); !own.empty()) return LoadIcon(own);
    const auto* ofRooms = Match3BackgroundsConfigDataCollection::Instance();
    return ofRooms ? LoadIcon(ofRooms->BackgroundOf(static_cast<RoomType>(CurrentRoomType))) : nullptr;
}

std::vector<std::shared_ptr<Puzzle::ICellObjectData>> DodiMetaGame::GetEventObjects() const {
    using namespace Puzzle::Match3;
    std::vector<std::shared_ptr<Puzzle::ICellObjectData>> objects;
    for (const auto* feature : game.features.GetActiveFeatures<ITargetMatch3CellObjectProvider>()) {
        const auto kind = feature->StatisticEventObject();
        if (kind == Match3CellObject::SEEKER)
            objects.push_back(std::make_shared<ColorlessSeekerCellObjectData>());
        else if (kind)
            objects.push_back(std::make_shared<ChipCellObjectData>(Color(static_cast<int>(*kind))));
    }
    return objects;
}

std::vector<Puzzle::Match3::LevelLoss> DodiMetaGame::GetLosses() const {
    constexpr std::size_t most = 2;
    std::vector<Puzzle::Match3::LevelLoss> losses;
    if (const int victories = game.winStreak.IsEnabled() ? game.winStreak.GetStepIndex() : 0; victories > 0)
        losses.push_back({LoadIcon("ui/WinStreak"), "x" + std::to_string(victories)});
    for (const auto* feature : game.features.GetActiveFeatures<ILoseProgressProvider>())
        if (const auto loss = feature->LoseItemInfo(); loss && losses.size() < most) losses.push_back(*loss);
    return losses;
}

void DodiMetaGame::GoOnWith(AdditionalStepsLot lot) {
    specialLot = std::move(lot);
    if (goOn) goOn();
}

void DodiMetaGame::OfferWithoutMoves(Engine::SceneObject& place, std::function<void()> newGoOn) {
    goOn = std::move(newGoOn);
    OfferStrip& strip = place.GetOrAdd<OfferStrip>();
    game.features.ForeachActiveFeatures<IOpenOutOfMovesWindow>([&strip](auto& feature) {
        strip.AddPage([&](Engine::SceneObject& own) { feature.SetActivatePremiumItem(own); });
    });
}

std::optional<Puzzle::Match3::PiggyBankFill> DodiMetaGame::FillPiggyBank(int rewardMoney) {
    std::optional<Puzzle::Match3::PiggyBankFill> fill;
    game.features.ForeachActiveFeatures<IPiggyBank>([&](auto& feature) { fill = feature.FillPiggyBank(rewardMoney); });
    return fill;
}

bool DodiMetaGame::IsEnableVantorre() const {
    return std::ranges::any_of(game.features.GetActiveFeatures<ITicketsProvider>(), &ITicketsProvider::HasTickets);
}

void DodiMetaGame::SetupBottomContent(LevelWindow window, Engine::SceneObject& place) const {
    IBottomContentHandler* best = nullptr;
    int priority = -1;
    for (auto* feature : game.features.GetActiveFeatures<IBottomContentHandler>())
        if (const int own = feature->BottomContentPriority(window); own > priority) best = feature, priority = own;
    if (best)
        Engine::Guarded("a feature below the window of a level", [&] { best->SetupBottomContent(window, place); });
}

const MovesData& DodiMetaGame::CurrentMoves() const {
    static const MovesData none;
    const auto* prices = OutOfMovesEconomicsConfig::Instance();
    if (!prices || prices->movesDatas.empty()) return none;
    return prices->movesDatas[std::min(static_cast<std::size_t>(offersBought), prices->movesDatas.size() - 1)];
}

AdditionalStepsLot DodiMetaGame::GetCurrentAdditionalStepsLot() const {
    if (specialLot) return *specialLot;
    const MovesData& moves = CurrentMoves();
    AdditionalStepsLot lot{moves.price, moves.movesAmount, {}};
    for (auto& [type, amount] : moves.bonuses) lot.Boosters.emplace_back(type, amount);
    lot.StepsNumber += BonusMoves();
    return lot;
}

int DodiMetaGame::BonusMoves() const {
    int moves = 0;
    for (const auto* feature : game.features.GetActiveFeatures<IAdditionalMovesAfterHandler>())
        moves += feature->GetAdditionalMoves();
    return moves;
}

bool DodiMetaGame::BuyCurrentAdditionalStepsLot() {
    if (std::exchange(specialLot, {})) return true;
    if (!game.currencies.TrySpendHardCurrency(CurrentMoves().price, "moves")) return false;
    ++offersBought;
    if (BonusMoves() > 0) ++bonusesBought;
    game.features.ForeachActiveFeatures<IAdditionalMovesAfterHandler>(
        [](auto& feature) { feature.MarkAdditionalMovesBoughtState(); });
    return true;
}

/// One after the other; one that fails holds nobody up.
void DodiMetaGame::CheckRestartExtraSteps(std::function<void()> onCompleted) {
    auto steps = game.features.GetActiveFeatures<IMatch3RestartExtraStepsHandler>();
    std::ranges::stable_sort(steps, std::greater(), [](auto* step) { return step->GetPriority(); });
    if (steps.size() > MostExtraSteps) steps.resize(MostExtraSteps);
    std::function<void()> next = std::move(onCompleted);
    for (auto step = steps.rbegin(); step != steps.rend(); ++step)
        next = [step = *step, next] {
            Engine::Guarded("a step before the next try", [&] { step->CheckExtraStep(Engine::Completion<>(next)); });
        };
    next();
}

// --- what it brings

/// Those of bonus levels and banks are found in them.
Puzzle::Match3::LevelCompletionReward DodiMetaGame::GetCompletionReward(int levelDifficulty,
                                                                        Puzzle::Match3::LevelType type) const {
    using enum Puzzle::Match3::LevelType;
    const bool hasCoins =
        type != Bonus && type != Bank && game.progress.GetMainBranchLevelNumber() >= config.firstLevelWithCoins;
    return {hasCoins ? At(config.coinRewards, levelDifficulty, 0) : 0, EndlessRounds.givesStars ? 1 : 0};
}

/// Pays as soon as the victory is certain, so that nobody loses it who closes the game during the celebration.
void DodiMetaGame::PredictCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    if (paid) return;
    difficulty = levelDifficulty;
    if (!game.lives.IsInfinityLives()) game.lives.IncrementLives();
    game.progress.SetCurrentLevelAttempt(0);
    game.progress.SetLevelNumber(game.progress.GetActiveBranchLevelNumber() + 1);
    ++Match3Progress::Data().Match3LevelsPlayed;
    const auto reward = GetCurrentLevelCompletionReward(levelDifficulty);
    paid = RewardToPay{reward.Money + bonusMoney, reward.Energy};
    game.currencies.AddHardCurrency(paid->coins, ExpenseType::Free, "match3", false);
    game.currencies.AddSoftCurrency(paid->stars, false);
    Storage::Flush();
    game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
        [&](auto& feature) { feature.CompleteMatch3(true, DifficultyFactor(levelDifficulty)); });
    game.winStreak.LevelFinished(true);
}

bool DodiMetaGame::AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    PredictCurrentLevelCompletionReward(levelDifficulty, bonusMoney); // nobody may have done it
    const int coins = GetCurrentLevelCompletionReward(levelDifficulty).Money + bonusMoney;
    if (coins > paid->coins)
        game.currencies.AddHardCurrency(coins - paid->coins, ExpenseType::Free, "match3", false);
    else
        game.currencies.TrySpendHardCurrency(paid->coins - coins, "match3", false); // it was expected to bring more
    coinsOfLevel = paid->coins = coins;
    const RewardToPay before = lastRewardToPay.value_or(RewardToPay{});
    lastRewardToPay = RewardToPay{before.coins + paid->coins, before.stars + paid->stars};
    game.features.ForeachActiveFeatures<IMatch3FinalAwardHandler>(
        [&](auto& feature) { feature.AwardMatch3(true, DifficultyFactor(levelDifficulty)); });
    PvpDuelScore = 0;
    Storage::Flush();
    return true;
}

int DodiMetaGame::DifficultyFactor(int levelDifficulty) const {
    return At(config.difficultyFactor, levelDifficulty, 1);
}

// --- duels

IDuelLevelHandler* DodiMetaGame::FindDuel() const {
    const auto all = game.features.GetActiveFeatures<IDuelLevelHandler>();
    const auto own = std::ranges::find_if(all, [](auto* duel) { return duel->IsPvpEvent(); });
    return own == all.end() ? nullptr : *own;
}

bool DodiMetaGame::ShowPvpEvent(std::function<void()> done) {
    auto* duel = FindDuel();
    if (duel) duel->ShowVersus(std::move(done));
    return duel != nullptr;
}

void DodiMetaGame::VictoryShown(Engine::SceneObject& above, Engine::SceneObject& below) {
    game.features.ForeachActiveFeatures<IDuelLevelHandler>([&](auto& duel) { duel.ShowStanding(above); });
    if (above.ChildCount() == 0) WinStreakPanel::Add(*this, above, WinStreakPanel::Moment::Won);
    SetupBottomContent(LevelWindow::Victory, below);
}

bool DodiMetaGame::IsHapticAvailable() const { return Engine::App().haptics.IsAvailable(); }

bool DodiMetaGame::MayTryAgain() {
    if (game.lives.CurrentLivesCount() > 0 || game.lives.IsInfinityLives()) return true;
    SellLives();
    return false;
}

bool DodiMetaGame::AnswersBackButton() const {
    const UiManager* ui = UiManager::Instance();
    return ui && ui->AnswersBackButton();
}

void DodiMetaGame::RestartShown(Engine::SceneObject& above) {
    WinStreakPanel::Add(*this, above, WinStreakPanel::Moment::Lost);
}

// --- what it tells

void DodiMetaGame::Notify(const Puzzle::Match3::IMatch3Event& event) {
    using namespace Puzzle::Match3;
    if (const auto* start = As<StartLevelEvent>(event)) {
        StartLevel(*start);
    } else if (const auto* finish = As<FinishLevelEvent>(event)) {
        FinishLevel(*finish);
    } else if (As<LevelWinEvent>(event)) {
        EndLevel(true);
    } else if (As<LevelLoseEvent>(event)) {
        EndLevel(false);
    } else if (As<EndPreGameActivity>(event)) {
        game.features.ForeachActiveFeatures<IMatch3PreGameActivityHandler>([](auto& f) { f.Match3GameplayStart(); });
    } else if (const auto* effects = As<MuteSFXEvent>(event)) {
        game.settings.SetSoundActive(!effects->IsMuted);
    } else if (const auto* music = As<MuteMusicEvent>(event)) {
        game.settings.SetMusicActive(!music->IsMuted);
    } else if (const auto* haptic = As<MuteHapticEvent>(event)) {
        game.settings.SetHapticActive(!haptic->IsMuted);
    } else if (const auto* goals = As<GoalProgressEvent>(event)) {
        std::map<std::string, int> values;
        for (auto& goal : goals->Goals) values[goal.Feature] = goal.Value;
        Json json = game.analytics.Begin({.quest = false, .level = levelNumber});
        json.Append("goal_progress_type", static_cast<int>(goals->Type));
        json.Append("goal_progress_useSimplifyFactor", goals->UseSimplifyFactor);
        json.Append("goal_progress_goals", ToJsonText(values));
        game.analytics.SendEvent("goal_progress_changed", json);
    } else if (const auto* offer = As<OutOfMovesShowEvent>(event)) {
        if (BonusMoves() > 0) ++bonusesOffered;
        OnOutOfMovesShowed.Raise(offer->Moves);
    } else if (const auto* more = As<PlayContinuesEvent>(event)) {
        AfterOutOfMovesContinued.Raise(more->Moves);
        const std::vector<std::string> thanks{"vo_voice_victor_hearts_magnifico1", "vo_voice_victor_hearts_magnifico2"};
        if (const auto* ui = UiManager::Instance()) ui->SoundManager().Play(Engine::App().random.Pick(thanks));
    } else if (As<BoosterUsedEvent>(event) || As<MoveSpentEvent>(event)) {
        OnMoveSpent.Raise();
    } else if (As<CellObjectEventAffectedEvent>(event)) {
        ++eventObjects;
    } else if (As<CellObjectVantorre>(event)) {
        ++tickets;
    } else if (const auto* duel = As<CellObjectPvpEvent>(event)) {
        PvpDuelScore += duel->CountScore;
    } else if (As<ActivateGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_start", game.analytics.Begin({.quest = false}));
    } else if (As<FinishedGuideEvent>(event)) {
        game.analytics.SendEvent("m3_tutor_finish", game.analytics.Begin({.quest = false}));
        OnMoveSpent.Raise();
    }
}

void DodiMetaGame::StartLevel(const Puzzle::Match3::StartLevelValues& values) {
    levelNumber = game.progress.GetActiveBranchLevelNumber();
    levelType = values.Type;
    attempt = game.progress.GetCurrentLevelAttempt() + 1;
    game.progress.SetCurrentLevelAttempt(attempt);
    game.lives.DecrementLivesCount();
    game.multiplier.DecreaseAvailablePlaysCount();
    startBoosters.clear();
    for (const StartBoosterType type : game.boosters.TakeBoostersToSpawn()) startBoosters[type] = 1;
    boostersUsed.clear();
    paid.reset();
    specialLot.reset();
    coinsOfLevel = offersBought = bonusesOffered = bonusesBought = eventObjects = tickets = 0;
    starsAtStart = Energy();
    game.features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    game.winStreak.LevelStarted();

    std::map<std::string, int> placed;
    for (auto& [type, count] : startBoosters) placed[std::string(Base::NameOf(type))] = count;
    Json json = game.analytics.Begin({.quest = false, .level = levelNumber});
    json.Append("seed_nm", values.RandomSeed);
    json.Append("attempt_id", attempt);
    json.Append("turns_at_start", values.TurnsAtStart);
    json.Append("boosters_at_start", ToJsonText(placed));
    game.analytics.SendEvent("level_start", json);
    OnLevelStarted.Raise();
}

void DodiMetaGame::EndLevel(bool hasWon) {
    game.progress.AddCurrentLevelData(static_cast<LevelDifficulty>(difficulty), game.now(), hasWon);
    if (!hasWon) {
        game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
            [&](auto& feature) { feature.CompleteMatch3(false, DifficultyFactor(difficulty)); });
        PvpDuelScore = 0;
        game.winStreak.LevelFinished(false);
        Storage::Flush();
    }
    OnMatch3LevelEnd.Raise(hasWon);
}

void DodiMetaGame::FinishLevel(const Puzzle::Match3::FinishLevelValues& values) {
    std::map<std::string, int> targets;
    for (auto& [name, progress] : values.Targets) targets[name] = progress.first;
    Json json = game.analytics.Begin({.quest = false, .level = levelNumber});
    json.Append("seed_nm", values.RandomSeed);
    json.Append("turns_left", values.TurnsLeft);
    json.Append("attempt_id", attempt);
    json.Append("reshuffle_count", values.ReshuffleCount);
    json.Append("turns_purchased", values.TurnsPurchased);
    json.Append("lvl_result", values.LevelResult);
    json.Append("reason_exit", values.ReasonExit);
    json.Append("soft_currency_get", Energy() - starsAtStart);
    json.Append("hard_currency_get", coinsOfLevel);
    json.Append("lvl_target", ToJsonText(targets));
    json.Append("boosters_used", ToJsonText(boostersUsed));
    json.Append("factor_active", game.multiplier.MultiplierFactor());
    json.Append("bonus_moves_offered", bonusesOffered);
    json.Append("bonus_moves_purchased", bonusesBought);
    game.analytics.SendEvent("level_finish", json);
    const bool isWatched = levelNumber <= 20 || (levelNumber <= 60 && levelNumber % 10 == 0);
    if (isWatched) game.analytics.SendEvent("level_finished", json);
    if (values.LevelResult == 1 && levelNumber % 50 == 0 && levelNumber <= 1000)
        game.analytics.SendEvent(Base::Format("level_win_{0}", levelNumber), Json::Object({{"lvl_nm", levelNumber}}));
}

} // namespace Dodi
