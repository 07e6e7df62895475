#include "meta/match3/DodiMetaGame.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/features/InTurn.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/pieces/Seeker.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Backgrounds.h"
#include "meta/screens/WinStreak.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Puzzle::Match3::LevelMetaData;

namespace {

DodiMetaGame::Icon LoadIcon(const std::string& address) {
    return address.empty() ? nullptr : Engine::App().content.Load<Engine::Sprite>(address);
}

int At(const std::vector<std::int32_t>& values, int index, int otherwise) {
    const auto place = static_cast<std::size_t>(index);
    return place < values.size() ? values[place] : otherwise;
}

} // namespace

void Match3MetaConfig::Describe(Base::Fields& f) { FIELDS(f, coinRewards, difficultyFactor, firstLevelWithCoins); }

DodiMetaGame::DodiMetaGame(const Game& game, const Match3MetaConfig& config)
    : BoosterStall(game.boosters, game.currencies, game.progress), MovesStall(game.currencies, game.features),
      game(game), config(config) {}

// --- which level

/// Nobody asks for another one than the current level. Rounds have their own name, and the number of the campaign.
LevelMetaData DodiMetaGame::GetLevelData(const std::string& levelUid) const {
    const bool isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch;
    return {LevelName(game.progress.GetActiveBranchLevelNumber(), isRound), levelUid,
            game.progress.GetMainBranchLevelNumber()};
}

LevelMetaData DodiMetaGame::CurrentLevelData() const { return GetLevelData(game.campaign.CurrentLevelUid()); }

void DodiMetaGame::SetCurrentLevel(const std::string& levelUid) {
    constexpr int most = 100'000; // rounds have no end
    for (int number = 1; number < most && !game.campaign.LevelUid(number).empty(); ++number)
        if (game.campaign.LevelUid(number) == levelUid) return game.progress.SetLevelNumber(number);
}

// --- what the player has

int DodiMetaGame::Money() const { return game.currencies.GetHardCurrency(); }
int DodiMetaGame::Energy() const { return game.currencies.GetSoftCurrency(); }

bool DodiMetaGame::SpendInGameBooster(InGameBoosterType type) {
    if (!game.boosters.TrySpendInGameBooster(type)) return false;
    ++run.boostersUsed[type];
    OnMoveSpent.Raise();
    NeedRefresh.Raise();
    return true;
}

LevelMetaData DodiMetaGame::GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const {
    const auto* own = game.boosters.Settings.Find(type);
    if (!own) {
        Engine::Log::Warning(Base::Format("Not found settings for booster '{0}'", type));
        return {};
    }
    const int level = own->LevelAllowedFrom;
    std::string uid = game.campaign.LevelUid(level);
    if (uid.empty()) Engine::Log::Error("Can't find LevelMetaData for level number " + std::to_string(level));
    return {Base::Format("Level {0}", level), std::move(uid), level};
}

// --- the level

bool DodiMetaGame::AllowFinishSequence() const { return game.kinds.Current().type != Puzzle::Match3::LevelType::Bonus; }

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
    const bool isBank = game.kinds.Current().type == Puzzle::Match3::LevelType::Bank;
    if (isBank && special && !special->BankBackground.empty()) return LoadIcon(special->BankBackground);
    for (const auto* feature : ByPriority<IMatch3BackgroundProvider>(game.features))
        if (const std::string own = feature->Match3Background(); !own.empty()) return LoadIcon(own);
    const auto* ofRooms = Match3BackgroundsConfigDataCollection::Instance();
    return ofRooms ? LoadIcon(ofRooms->BackgroundOf(static_cast<RoomType>(CurrentRoomType))) : nullptr;
}

std::shared_ptr<Puzzle::ICellObjectData> DodiMetaGame::GetCellObjectData(Match3CellObject kind) {
    using namespace Puzzle::Match3;
    if (kind == Match3CellObject::SEEKER) return std::make_shared<ColorlessSeekerCellObjectData>();
    return std::make_shared<ChipCellObjectData>(Color(static_cast<int>(kind)));
}

void DodiMetaGame::ParseDestroyEvent(const Puzzle::Match3::CellObjectDestroyedEvent& event) {
    using enum Match3CellObject;
    static const auto kinds = [] {
        std::vector<std::pair<Match3CellObject, std::shared_ptr<Puzzle::ICellObjectData>>> all;
        for (const auto kind : {BLUE_BOOK, GREEN_LEAF, RED_HEART, VIOLET, YELLOW_LAMP, SEEKER})
            all.emplace_back(kind, GetCellObjectData(kind));
        return all;
    }();
    for (auto& [kind, data] : kinds)
        if (event.IsEqualsData(*data)) AddCurrentGameCellInfo(kind, 1);
}

std::vector<std::shared_ptr<Puzzle::ICellObjectData>> DodiMetaGame::GetEventObjects() const {
    std::vector<std::shared_ptr<Puzzle::ICellObjectData>> objects;
    for (const auto* feature : game.features.GetActiveFeatures<ITargetMatch3CellObjectProvider>())
        if (const auto kind = feature->StatisticEventObject()) objects.push_back(GetCellObjectData(*kind));
    return objects;
}

std::vector<Puzzle::Match3::LevelLoss> DodiMetaGame::GetLosses() const {
    std::vector<Puzzle::Match3::LevelLoss> losses;
    for (const auto* feature : game.features.GetActiveFeatures<ILoseProgressProvider>())
        if (const auto loss = feature->LoseItemInfo()) losses.push_back(*loss);
    std::ranges::stable_sort(losses, std::greater(), &Puzzle::Match3::LevelLoss::Priority);
    if (const int victories = game.winStreak.IsEnabled() ? game.winStreak.GetStepIndex() : 0; victories > 0)
        losses.insert(losses.begin(), {.Icon = LoadIcon(game.winStreak.GetIcon()),
                                       .Amount = "x" + std::to_string(victories),
                                       .Name = game.winStreak.LabelTerm(),
                                       .View = game.winStreak.OutOfMovesItem()});
    return losses;
}

std::optional<Puzzle::Match3::PiggyBankFill> DodiMetaGame::FillPiggyBank(int rewardMoney) {
    std::optional<Puzzle::Match3::PiggyBankFill> fill;
    game.features.ForeachActiveFeatures<IPiggyBank>([&](auto& feature) { fill = feature.FillPiggyBank(rewardMoney); });
    return fill;
}

bool DodiMetaGame::IsEnableVantorre() const {
    return std::ranges::any_of(game.features.GetActiveFeatures<ITicketsProvider>(), &ITicketsProvider::HasTickets);
}

/// Before a level nobody takes the place of the streak, and after a victory whoever has anything to say.
void DodiMetaGame::SetupBottomContent(LevelWindow window, Engine::SceneObject& place, int difficulty) const {
    using enum WinStreakPanel::Moment;
    const bool isBefore = window == LevelWindow::Briefing;
    const bool hasStreak = WinStreakPanel::IsThere(*this, isBefore ? Before : Won);
    IBottomContentHandler* best = nullptr;
    int priority = isBefore && hasStreak ? std::numeric_limits<int>::max() : -1;
    for (auto* feature : game.features.GetActiveFeatures<IBottomContentHandler>())
        if (const int own = feature->BottomContentPriority(window); own > priority) best = feature, priority = own;
    if (best)
        Engine::Guarded("a feature below the window of a level", [&] { best->SetupBottomContent(window, place); });
    else if (hasStreak)
        WinStreakPanel::Add(*this, place, isBefore ? Before : Won, difficulty);
}

void DodiMetaGame::CheckRestartExtraSteps(std::function<void()> onCompleted) {
    const bool isUnderWay = !waitForRestart.empty();
    waitForRestart.emplace_back(std::move(onCompleted));
    if (isUnderWay) return;
    restarting.Start([this]() -> Engine::Routine {
        co_await InTurn(ByPriority<IMatch3RestartExtraStepsHandler>(game.features),
                        FeaturesConfig::MostAtTime(&FeaturesConfig::M3ExtraStepsCountAtTime),
                        AsTurn(&IMatch3RestartExtraStepsHandler::CheckExtraStep));
        for (auto& done : std::exchange(waitForRestart, {})) done();
    });
}

// --- what it brings

/// Those of bonus levels and banks are found in them.
Puzzle::Match3::LevelCompletionReward DodiMetaGame::GetCompletionReward(int levelDifficulty,
                                                                        Puzzle::Match3::LevelType type) const {
    using enum Puzzle::Match3::LevelType;
    const bool hasCoins =
        type != Bonus && type != Bank && game.progress.GetMainBranchLevelNumber() >= config.firstLevelWithCoins;
    return {hasCoins ? At(config.coinRewards, levelDifficulty, 0) : 0, game.campaign.Rounds.givesStars ? 1 : 0};
}

/// Hard levels have one, and all while it is doubled.
LabelX2Control::Values DodiMetaGame::SpecialReward(int difficulty, Puzzle::Match3::LevelType type) const {
    const bool isDouble = game.multiplier.IsMultiplierActive();
    const auto level = static_cast<LevelDifficulty>(difficulty);
    if (!isDouble && level != LevelDifficulty::Hard && level != LevelDifficulty::SuperHard) return {};
    const std::string timeLeft = GetTimeString(game.multiplier.TimeLeft());
    return {.difficulty = difficulty,
            .coins = GetCompletionReward(difficulty, type).Money,
            .factor = PointsFactor(difficulty),
            .timeLeft = timeLeft,
            .isForLevel = isDouble && timeLeft.empty(),
            .collected = game.multiplier.GetTooltipContext().icons};
}

/// Pays as soon as the victory is certain, so that nobody loses it who closes the game during the celebration.
void DodiMetaGame::PredictCurrentLevelCompletionReward(int newDifficulty, int bonusMoney) {
    if (run.paid) return;
    wonDifficulty = newDifficulty;
    game.progress.AddCurrentLevelData(static_cast<LevelDifficulty>(run.difficulty), game.now(), true);
    if (!game.lives.IsInfinityLives()) game.lives.IncrementLives();
    game.progress.SetCurrentLevelAttempt(0);
    game.progress.IncrementLevelNumber();
    ++Match3Progress::Data().Match3LevelsPlayed;
    const auto reward = GetCurrentLevelCompletionReward(newDifficulty);
    run.paid = RewardToPay{reward.Money + bonusMoney, reward.Energy};
    run.coins = run.paid->coins;
    game.currencies.AddHardCurrency(run.paid->coins, ExpenseType::Free, "match3", false);
    game.currencies.AddSoftCurrency(run.paid->stars, false);
    FillPiggyBank(run.paid->coins);
    game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
        [&](auto& feature) { feature.CompleteMatch3(true, PointsFactor(newDifficulty)); });
    game.winStreak.LevelFinished(true);
    Storage::Flush(); // now that it is won for all of them
}

bool DodiMetaGame::AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    PredictCurrentLevelCompletionReward(levelDifficulty, bonusMoney); // nobody may have done it
    const int coins = GetCurrentLevelCompletionReward(levelDifficulty).Money + bonusMoney;
    const int more = coins - run.paid->coins;
    if (more > 0)
        game.currencies.AddHardCurrency(more, ExpenseType::Free, "match3", false);
    else
        game.currencies.TrySpendHardCurrency(-more, "", false); // it was expected to bring more: no expense of his
    run.coins = run.paid->coins = coins;
    FillPiggyBank(coins);
    lastRewardToPay = run.paid;
    HasWon = true;
    game.features.ForeachActiveFeatures<IMatch3FinalAwardHandler>(
        [&](auto& feature) { feature.AwardMatch3(true, PointsFactor(levelDifficulty)); });
    Storage::Flush();
    return true;
}

int DodiMetaGame::PointsFactor(int levelDifficulty) const {
    return At(config.difficultyFactor, levelDifficulty, 1) * game.multiplier.MultiplierFactor();
}

// --- duels

std::vector<IDuelLevelHandler*> DodiMetaGame::Duels() const {
    auto all = game.features.GetActiveFeatures<IDuelLevelHandler>();
    std::ranges::stable_sort(all, std::greater(), &IDuelLevelHandler::DuelPriority);
    return all;
}

IDuelLevelHandler* DodiMetaGame::FindDuel() const {
    const auto all = Duels();
    const auto own = std::ranges::find_if(all, [](auto* duel) { return duel->IsPvpEvent(); });
    return own == all.end() ? nullptr : *own;
}

bool DodiMetaGame::ShowPvpEvent(std::function<void()> done) {
    auto* duel = FindDuel();
    if (duel) duel->ShowVersus(std::move(done));
    return duel != nullptr;
}

void DodiMetaGame::VictoryShown(Engine::SceneObject& above, Engine::SceneObject& offer, Engine::SceneObject& coins) {
    coins.GetOrAdd<RewardTarget>().CountCoins();
    std::ranges::any_of(Duels(), [&](auto* duel) { return duel->ShowStanding(above); }); // there is room for one
    game.features.ForeachActiveFeatures<IOpenVictoryWindowHandler>(
        [&](auto& feature) { feature.VictoryWindowShown(offer); });
}

bool DodiMetaGame::IsSFXMuted() const { return !game.settings.IsSoundActive(); }
bool DodiMetaGame::IsMusicMuted() const { return !game.settings.IsMusicActive(); }
bool DodiMetaGame::IsHapticEnable() const { return game.settings.IsHapticActive(); }
bool DodiMetaGame::IsHapticAvailable() const {
    return HasHapticSwitch() && Engine::App().device.platform != Engine::PlatformKind::Android;
}
bool DodiMetaGame::HasHapticSwitch() const { return Engine::App().haptics.IsAvailable(); }

bool DodiMetaGame::MayTryAgain() {
    if (game.lives.CanPlay()) return true;
    game.sellLives();
    return false;
}

bool DodiMetaGame::AnswersBackButton() const {
    const UiManager* ui = UiManager::Instance();
    return ui && ui->AnswersBackButton();
}

LabelX2Control* DodiMetaGame::AddReward(Engine::SceneObject& place, int difficulty,
                                        Puzzle::Match3::LevelType type) const {
    const auto original = Engine::App().content.Load<LabelX2Control>("meta/LevelReward");
    if (!original) return nullptr;
    LabelX2Control& label = Engine::Copy(*original, &place);
    label.Follow([this, difficulty, type] { return SpecialReward(difficulty, type); });
    return &label;
}

void DodiMetaGame::RestartShown(Engine::SceneObject& above) {
    using enum WinStreakPanel::Moment;
    if (WinStreakPanel::IsThere(*this, Lost)) WinStreakPanel::Add(*this, above, Lost, run.difficulty);
    if (const auto* label = AddReward(above, run.difficulty, run.type)) label->UpdateGoalsVisuals(*above.Parent());
}

bool DodiMetaGame::TakeBoosterTutorial() {
    const int level = game.progress.GetMainBranchLevelNumber();
    return level == game.data.LevelThatActivatesBoostersSelection && !std::exchange(wasBoosterTutorialShown, true);
}

void DodiMetaGame::TellOfBoosterTutorial(const char* event) const {
    game.analytics.SendEvent(event, game.analytics.Begin({.quest = false}));
}

void DodiMetaGame::NextLevelShown(Engine::SceneObject& window, int levelDifficulty) {
    SetupBottomContent(LevelWindow::Briefing, window, levelDifficulty);
    if (const auto* label = AddReward(window, levelDifficulty, game.kinds.Current().type)) {
        label->Object().Rectangle()->SetAnchoredPosition({}); // nothing stands above it here
        label->UpdateGoalsVisuals(window);
    }
    if (!TakeBoosterTutorial()) return;
    auto& tutorial = Engine::CopyOf<StaticTooltip>("meta/BoosterTutorial", &window);
    tutorial.Show();
    TellOfBoosterTutorial("level_boost_tutorial_start");
    Engine::App().scenes.routines.Start(&tutorial, [this, &tutorial]() -> Engine::Routine {
        co_await Engine::While([&tutorial] { return tutorial.Visible(); });
        TellOfBoosterTutorial("level_boost_tutorial_finish");
    });
}

} // namespace Dodi
