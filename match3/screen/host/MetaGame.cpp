/*
 * Answers what a level asks its host about progress, money, boosters and offers, and changes this
 * state when the level buys something or reports an event. SetupLevelRepository() has to run
 * before there are any levels; a saved index then selects the current one. Paying the reward for a
 * victory also moves that index on, while Notify() handles attempts, sound switches, chosen
 * boosters and cheats. The preferences are shared by the whole process, whereas money, stocks and
 * the current offer belong to one MetaGame object.
 */
#include "match3/screen/host/MetaGame.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/session/Match3Events.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/LevelRepository.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>
#include <limits>

namespace Puzzle::Match3 {

namespace {

// On/off switches are stored as numbers and count as set only if they are exactly 1. Since these
// objects stand outside the class, a second MetaGame sees the same progress and switches.
Modules::General::CustomPref<int> levelIndex("currentLevelIndex"), attempts("currentLevelAttempts"),
    performance("PerformanceDevice"), musicMute("match3-music-mute", 1), sfxMute("match3-sfx-mute", 1),
    hapticEnable("match3-haptic-enable", 1), activePvpEvent("isActivePvpEvent"), simplifyFactor("customSimplifyFactor");

using enum InGameBonusType;

/// Offers for more moves. Each purchase within a level leads to the next offer; the last one is repeated.
const std::vector<AdditionalStepsLot> stepLots = {
    {900, 5, {}},
    {1200, 5, {{Rocket, 1}}},
    {2000, 5, {{Bomb, 1}, {Seeker, 1}}},
    {2800, 5, {{ColorBall, 1}, {Seeker, 1}}},
    {3300, 5, {{ColorBall, 1}, {Rocket, 1}, {Bomb, 1}}},
    {3800, 15, {{Seeker, 2}, {Bomb, 1}}},
    {3800, 50, {{Seeker, 3}, {Bomb, 1}, {ColorBall, 1}}},
};

template <class Event>
const Event* As(const IMatch3Event& event) {
    // Gives null for other events, so an `if` can test and cast in one step. Derived classes match
    // too, which makes the order of tests matter if one event class inherits from another.
    return dynamic_cast<const Event*>(&event);
}

IBrixMetaGame::Icon FindIcon(const std::string& name) {
    // The name "Rocket", for example, gives the address "boosters/Rocket".
    return Engine::App().content.Load<Engine::Sprite>("boosters/" + name);
}

} // namespace

void BoosterSpriteData::Describe(Base::Fields& f) { f("type", Type)("icon", Icon)("shadow", Shadow); }

void MetaGameSettings::Describe(Base::Fields& f) {
    FIELDS(f, firstLevelWithFinishSequence, firstLevelWithPiggyBank, levelCompletionReward, backgroundSprites,
           bankRobberyBackground, boosterSprites);
}

MetaGame::MetaGame(std::shared_ptr<const MetaGameSettings> settings) : settings(std::move(settings)) {
    using enum InGameBoosterType;
    // Types that are not in this list have no entry and therefore count as zero.
    for (const auto type : {Single, Shuffle, Vertical, Horizontal}) inGameBoosters[type] = 3;
}

// --- order of the levels

void MetaGame::SetupLevelRepository(LevelRepository& repository, std::string_view chainName) {
    // Cleared before the chain is looked up, so an unknown name leaves no levels instead of those
    // of the previous chain. The list is a snapshot: call this again when the repository has been
    // read anew.
    levels.clear();
    levelRepository = &repository;
    LevelChain* chain = repository.TryGetChain(chainName);
    if (!chain) return;
    for (const Level& level : chain->Levels()) {
        // Counted before the level is added, so numbers start at 1 while indices start at 0: the
        // level at index 7 is "Level 8".
        const int number = CountLevels() + 1;
        levels.push_back({Base::Format("Level {0}", number), level.Uid(), number});
    }
}

/// Clamped: the saved index may come from a longer list of levels.
int MetaGame::CurrentLevelIndex() const { return std::clamp<int>(levelIndex, 0, std::max(CountLevels() - 1, 0)); }

// The inner maximum is needed for an empty list, where the upper bound would be -1 and std::clamp
// requires it not to be below the lower one. With 20 levels, index 20 is saved as 19, so after the
// last victory the last level stays current.
void MetaGame::SetCurrentLevelIndex(int index) { levelIndex = std::clamp(index, 0, std::max(CountLevels() - 1, 0)); }

LevelMetaData MetaGame::LevelAt(int index) const {
    // An index outside the list is no error and gives default data. This happens for a booster
    // that is unlocked by a level beyond the end of the chain.
    return index >= 0 && index < CountLevels() ? levels[static_cast<std::size_t>(index)] : LevelMetaData();
}

LevelMetaData MetaGame::CurrentLevelData() const { return LevelAt(CurrentLevelIndex()); }

LevelMetaData MetaGame::GetLevelData(const std::string& levelUid) const {
    const auto found = std::ranges::find(levels, levelUid, &LevelMetaData::LevelUid);
    if (found != levels.end()) return *found;
    Engine::Log::Warning("can't find level meta data");
    // Keeps the requested uid, so a level outside the chain can still be identified; the number 0
    // is never given to a level of the chain.
    return {"Test", levelUid, 0};
}

void MetaGame::SetCurrentLevel(const std::string& levelUid) {
    const auto found = std::ranges::find(levels, levelUid, &LevelMetaData::LevelUid);
    if (found == levels.end()) Engine::Log::Error("can't find level meta data");
    // An unknown uid leads to the first level, not to the one that was current before.
    SetCurrentLevelIndex(found == levels.end() ? 0 : static_cast<int>(found - levels.begin()));
}

bool MetaGame::AllowFinishSequence() const {
    return CurrentLevelData().LevelNumber >= settings->firstLevelWithFinishSequence;
}

std::optional<PiggyBankFill> MetaGame::LastPiggyBankFill() const {
    // Paying the reward has already moved the index on: after level 10 is won, the current number
    // is 11. With the setting at 10, `<=` therefore makes level 10 the first one with a fill.
    // Before that the result is empty.
    if (CurrentLevelData().LevelNumber <= settings->firstLevelWithPiggyBank) return {};
    return PiggyBankFill{wonMoney, Money(), std::numeric_limits<int>::max()};
}

bool MetaGame::IsCurrentLevelBank() const {
    const Level* level = levelRepository ? levelRepository->TryFindLevel(CurrentLevelData().LevelUid) : nullptr;
    std::shared_ptr<const LevelData> data;
    try {
        // Stays null if no repository is set, the uid is unknown or reading fails. Each of these
        // cases makes the level count as an ordinary one.
        if (level) data = level->Data();
    } catch (const std::exception& error) { // another program may have deleted the file
        Engine::Log::Error(error.what());
    }
    if (!data || !data->GameData || !data->GameData->BoardData) return false;
    return std::ranges::any_of(data->GameData->BoardData->BoardComponents, [](const auto& component) {
        const auto* levelSettings = dynamic_cast<const LevelSettingsBoardComponentData*>(component.get());
        return levelSettings && levelSettings->Type == LevelType::Bank;
    });
}

IBrixMetaGame::Icon MetaGame::GetCurrentLevelBackground() const {
    if (customBackground) return customBackground;
    // The picture is tested first, so the data of the level is only fetched if the answer can make
    // a difference.
    if (settings->bankRobberyBackground && IsCurrentLevelBank()) return settings->bankRobberyBackground;
    const auto& backgrounds = settings->backgroundSprites;
    // The counter grows without limit and wraps here: with 3 pictures, 4 selects index 1. The test
    // for an empty list also prevents a division by zero.
    return backgrounds.empty() ? nullptr : backgrounds[background % backgrounds.size()];
}

LevelCompletionReward MetaGame::GetCurrentLevelCompletionReward(int levelDifficulty) const {
    const auto& rewards = settings->levelCompletionReward;
    // A negative difficulty becomes a huge unsigned number, so the single comparison below catches
    // both ends and falls back to the first entry.
    const auto index = static_cast<std::size_t>(levelDifficulty);
    int money = 0;
    if (!rewards.empty()) money = rewards[index < rewards.size() ? index : 0];
    return {.Money = money, .Energy = 10};
}

void MetaGame::PredictCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    // Only logs; money and the current level stay as they are until the reward is awarded.
    Engine::Log::Message(
        Base::Format("PredictCurrentLevelCompletionReward difficulty={0}, bonus={1}", levelDifficulty, bonusMoney));
}

bool MetaGame::AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) {
    Engine::Log::Message(
        Base::Format("AwardCurrentLevelCompletionReward difficulty={0}, bonusMoney={1}", levelDifficulty, bonusMoney));
    // A reward of 100 with a bonus of 30 adds 130 coins, and `wonMoney` keeps the 130 for
    // LastPiggyBankFill(). Each call pays again and moves one level on, so it must be made once
    // per victory. The signal comes last, so that its receivers read the new values.
    const LevelCompletionReward reward = GetCurrentLevelCompletionReward(levelDifficulty);
    wonMoney = reward.Money + bonusMoney;
    money += wonMoney;
    energy += reward.Energy;
    SetCurrentLevelIndex(CurrentLevelIndex() + 1);
    NeedRefresh.Raise();
    return true;
}

AdditionalStepsLot MetaGame::GetCurrentAdditionalStepsLot() const { return stepLots[stepLot]; }

bool MetaGame::BuyCurrentAdditionalStepsLot() {
    // Stops at the last index, 6 for the seven offers above, which keeps the access in
    // GetCurrentAdditionalStepsLot() within the list. Read the offer before buying, because
    // afterwards that method returns the next one.
    stepLot = std::min(stepLot + 1, stepLots.size() - 1);
    return true;
}

// --- the player

int MetaGame::LevelAttempts() const { return attempts; }
void MetaGame::SetLevelAttempts(int value) { attempts = std::max(value, 0); }
bool MetaGame::IsSFXMuted() const { return sfxMute == 1; }
bool MetaGame::IsMusicMuted() const { return musicMute == 1; }
bool MetaGame::IsHapticEnable() const { return hapticEnable == 1; }
int MetaGame::PerformanceDevice() const { return performance; }
// The saved scale runs backwards: 0 stands for a high level device.
void MetaGame::SetIsHighLevelDevice(bool isHighLevel) { performance = isHighLevel ? 0 : 1; }
int MetaGame::CustomSimplifyFactor() const { return simplifyFactor; }
// Since the lowest value is 1, a factor once set can't be returned to 0, "not set", through this
// method.
void MetaGame::SetCustomSimplifyFactor(int factor) { simplifyFactor = std::clamp(factor, 1, 99); }

// --- boosters

static constexpr int FirstLevelWithStartBoosters = 7; // index of the level

StartBoosterLotInfo MetaGame::GetStartBoosterLotInfo(StartBoosterType type) const {
    return {type, CurrentLevelIndex() >= FirstLevelWithStartBoosters, 3, 50};
}

StartBoosterStatus MetaGame::GetStartBoosterStatus(StartBoosterType) const {
    const bool isUnlocked = CurrentLevelIndex() >= FirstLevelWithStartBoosters;
    // The constant is an index, so in a chain of at least 8 levels the number reported while
    // locked is 8. Once unlocked, 0 is reported.
    return {.UnlockLevel = isUnlocked ? 0 : LevelAt(FirstLevelWithStartBoosters).LevelNumber};
}

bool MetaGame::BuyStartBooster(StartBoosterType type) {
    // Neither money nor the unlock level is checked. A type without an entry starts from zero.
    startBoosters[type] += GetStartBoosterLotInfo(type).PackSize;
    NeedRefresh.Raise();
    return true;
}

bool MetaGame::IsInGameBoosterAvailable(InGameBoosterType type) const {
    // A type without an entry has the index 0 and is thus available from the first level. With
    // index 5 it becomes available on the sixth.
    return CurrentLevelIndex() >= ValueOrZero(boosterAccessibility, type);
}

bool MetaGame::BuyInGameBooster(InGameBoosterType type) {
    inGameBoosters[type] += GetInGameBoosterLotInfo(type).PackSize;
    NeedRefresh.Raise();
    return true;
}

IBrixMetaGame::Icon MetaGame::GetStartBoosterIcon(StartBoosterType type, bool) const {
    return FindIcon(std::string(Base::NameOf(type)));
}
const BoosterSpriteData* MetaGame::FindSprites(InGameBoosterType type) const {
    // The returned pointer leads into the settings, which this object keeps alive and can't
    // exchange, so it stays valid as long as the MetaGame does.
    const auto found = std::ranges::find(settings->boosterSprites, type, &BoosterSpriteData::Type);
    return found == settings->boosterSprites.end() ? nullptr : &*found;
}
IBrixMetaGame::Icon MetaGame::GetInGameBoosterIcon(InGameBoosterType type, bool) const {
    const BoosterSpriteData* sprites = FindSprites(type);
    return sprites ? sprites->Icon : nullptr;
}
IBrixMetaGame::Icon MetaGame::GetInGameBoosterShadow(InGameBoosterType type) const {
    const BoosterSpriteData* sprites = FindSprites(type);
    return sprites ? sprites->Shadow : nullptr;
}
IBrixMetaGame::Icon MetaGame::GetInGameBonusSprite(InGameBonusType type) const {
    return FindIcon(std::string(Base::NameOf(type)));
}

// --- running events

bool MetaGame::IsPvpEvent() const { return activePvpEvent == 1; }
void MetaGame::SetPvpActiveEvent(bool isActive) { activePvpEvent = isActive; }

// --- events of levels

/// Lets developers see what the host of the game would receive. Returns an empty text for events that are not logged.
static std::string LogLineFor(const IMatch3Event& event) {
    using Base::Format;
    if (const auto* finish = As<FinishLevelEvent>(event))
        return Format("IFinishLevelEvent: {0} {1}", finish->LevelResult, finish->ReasonExit);
    if (const auto* affected = As<CellObjectEventAffectedEvent>(event))
        return "Kaskad Event Affected" + affected->ToString();
    if (As<ActivateGuideEvent>(event)) return "Guide: activateGuideEvent";
    if (As<ActivateGuideStepEvent>(event)) return "Guide: activateGuideStepEvent";
    if (As<FinishedGuideStepEvent>(event)) return "Guide: finishedGuideStepEvent";
    if (As<FinishedGuideEvent>(event)) return "Guide: finishedGuideEvent";
    if (const auto* duel = As<CellObjectPvpEvent>(event)) return "PVP Event: " + std::to_string(duel->CountScore);
    if (As<EndPreGameActivity>(event)) return "Pre Game activity ended";
    if (const auto* goesOn = As<PlayContinuesEvent>(event)) return Format("Play continues. Moves: {0}", goesOn->Moves);
    if (As<OutOfMovesShowEvent>(event)) return "OutOfMoves show";
    if (const auto* progress = As<GoalProgressEvent>(event)) {
        std::string goals;
        for (const GoalProgressData& goal : progress->Goals) goals += Format("{0} {1} ", goal.Feature, goal.Value);
        return Format("GoalProgressEvent: {0} {1} {2}", Base::NameOf(progress->Type), goals,
                      progress->UseSimplifyFactor);
    }
    return "";
}

void MetaGame::Notify(const IMatch3Event& event) {
    // Logging is separate from handling: an event such as FinishLevelEvent is logged here and then
    // also changes the state below, where at most one branch runs.
    if (const std::string text = LogLineFor(event); !text.empty()) Engine::Log::Message(text);
    if (const auto* cheat = As<CheatMoneyEvent>(event)) {
        money += cheat->Amount;
        NeedRefresh.Raise();
    } else if (const auto* music = As<MuteMusicEvent>(event)) {
        musicMute = music->IsMuted;
    } else if (const auto* effects = As<MuteSFXEvent>(event)) {
        sfxMute = effects->IsMuted;
    } else if (const auto* haptic = As<IHapticEvent>(event)) {
        // The event says what is muted, the preference what is enabled, so the value is inverted.
        hapticEnable = !haptic->IsMuted;
    } else if (As<StartLevelEvent>(event)) {
        // The stock is reduced only when the level starts, so choosing and dropping a booster
        // before that costs nothing. The selection itself stays, and the level can still ask for
        // it.
        for (auto& [booster, count] : startBoosterActivity) startBoosters[booster] -= count;
    } else if (const auto* finish = As<FinishLevelEvent>(event)) {
        // After a pause, the current offer and the selected boosters are kept. Any other reason
        // returns to the first offer and empties the selection.
        if (finish->ReasonExit == "pause") return;
        stepLot = 0;
        startBoosterActivity.clear();
    } else if (As<LevelLoseEvent>(event)) {
        --lives;
        SetLevelAttempts(attempts + 1);
    } else if (As<LevelWinEvent>(event)) {
        // A victory sets the count back, so it holds the defeats since the last one.
        SetLevelAttempts(0);
    } else if (const auto* boosters = As<BoosterCheatEvent>(event)) {
        // A reference, so the cases below change the map directly; a type without an entry is
        // added with zero first.
        int& stock = inGameBoosters[boosters->BoosterType];
        switch (boosters->ChangeType) {
        case ValueChangeType::Set: stock = boosters->Value; break;
        case ValueChangeType::Add: stock += boosters->Value; break;
        case ValueChangeType::Remove: stock -= boosters->Value; break;
        }
    } else if (As<ChangeBackgroundCheat>(event)) {
        NextBackground();
    }
}

} // namespace Puzzle::Match3
