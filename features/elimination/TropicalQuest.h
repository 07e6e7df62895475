#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/economy/Amounts.h"
#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "features/common/EventControllerConfig.h"

// Elimination event, which players know as "Treasure islands": the player and many opponents start on an island, and
// each won level leads to the next one. Some opponents drop out each time. Whoever reaches the last island shares the
// treasure; a lost level ends the competition for the player.
namespace Dodi {

class MainManager;

/// Random number from Min to Max - 1, or Min if both are equal.
struct OpponentsRange {
    std::int32_t Min = 0, Max = 0;
    void Describe(Base::Fields& f) { f("Min", Min, AnAmount)("Max", Max, AnAmount); }
};

struct FeatureConfigData {
    std::int32_t InitialOpponentsCount = 50;
    std::vector<OpponentsRange> OpponentsStages; // opponents who are left after each level
    std::int32_t MaxVisibleOpponents = 12;
    float FakeAvatarsRatio = 0.5f; // fraction of the opponents who get a made-up avatar
    std::int32_t FinalCashReward = 0;
    Base::DateTime StartDate{2000, 1, 1};             // earliest start of the event
    std::int32_t ActiveHours = 24;                    // hours that the player has after the start of a competition
    std::int32_t EventsDelayMinutes = 30;             // pause after a lost level
    std::int32_t StartHour = 12;                      // hour of the day until which the player can join
    std::vector<std::string> Match3BackgroundSprites; // one for each stage
    /// Template for the window that warns of losing a level; empty for the default.
    std::string ExitMatch3LooseItemPrefab;
    FeaturePushNotificationsConfig PushNotificationsConfig;
    FeatureMetaWidgetConfig MetaWidgetConfig;

    int StagesCount() const { return static_cast<int>(OpponentsStages.size()); }
    void Describe(Base::Fields& f);
};

class TropicalQuestFeatureConfig final : public EventControllerConfigWithInstance<TropicalQuestFeatureConfig> {
public:
    std::int32_t Match3ExtraStepOrder = 0;
    FeatureConfigData Data;
    void Describe(Base::Fields& f) override;
};

struct OpponentInfo {
    std::string avatarId; // name of a sprite; "FakeAvatar:17" stands for the sprite "FakeAvatar17"
    std::string id;       // a single letter, which is also the name of the opponent
    void Describe(Base::Fields& f) { f("avatarId", avatarId)("id", id); }
};

enum class EventState : std::int32_t { WaitingStart, ActiveCompetition, Won, Lost, GivingRewards, Cooldown, Hidden };
ENUM_NAMES(EventState, WaitingStart, ActiveCompetition, Won, Lost, GivingRewards, Cooldown, Hidden);

class TropicalQuestFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "TropicalQuest";
    static constexpr int StorageVersion = 1;

    std::int32_t Id = 0;
    EventState CurrentState = EventState::Hidden;
    std::int32_t CurrentStage = 0; // number of won levels
    bool StartAnnounced = false;
    std::int32_t CurrentOpponentsCount = 0;
    std::vector<OpponentInfo> Opponents; // those who are visible on the islands
    Base::DateTime EndDate, LastEventFinishedTime;
    bool WonLastCompetition = false, LooseLastCompetitionByTime = false;
    bool Match3StartedButNotFinished = false, EventScreenFirstOpenTutorialShown = false;
    bool HasNotify = false;
    std::int32_t SentAnalyticsId = 0;

    void Describe(Base::Fields& f) override;
};

/// One competition after the other. The player can join until Config.StartHour, and then has Config.ActiveHours. After
/// a won treasure, the next competition is offered from Config.StartHour on.
class CompetitionController {
public:
    CompetitionController(MainManager& game, const FeatureConfigData& config, TropicalQuestFeatureSave& save);

    const FeatureConfigData& Config;
    TropicalQuestFeatureSave& Save;

    Base::TimeSpan ActiveTimeLeft() const { return Save.EndDate - Now(); }
    /// Result of the last competition, which decides when the next one starts.
    enum class Ending { LostLevel, TimeOver, Treasure };
    Ending LastEnding() const;
    Base::TimeSpan LooseCooldownTimeLeft() const;
    Base::DateTime GetNextStartDate() const;
    /// Coins for the player: the treasure is divided among the remaining opponents and the player.
    int GetFinalCashReward() const { return Config.FinalCashReward / (Save.CurrentOpponentsCount + 1); }

    /// For the animation: opponents before the last level; stage and opponents when the time ran out.
    int PreviousOpponentsCount = 0, LooseStageNumber = 0, LooseOpponentsCount = 0;
    /// Whether the treasure was won since the game was started. False again after the next level.
    bool WasWonInCurrentSession = false;

    /// Ends the competition if its time is over, and starts the next one when it is due.
    void Refresh();
    void StartChallenge();
    void OnMatch3Started();
    void OnMatch3Finished(bool won);
    void SetStage_ByCheats(int stage);
    void OnReadyToClaimRewards();
    void GiveFinalRewards();
    void WaitCooldown();
    /// Called when the player has seen that the time ran out.
    void SetCheckedLoseState() { checkedLooseState = true; }
    void MarkForSaving() const;

private:
    Base::DateTime Now() const;
    void SetupWaitStartState();
    void GenerateOpponentsInfos();
    void IncreaseStage();
    void OnStageChanged();
    void LooseByTimeout();
    template <class... Values>
    static void Log(const char* format, const Values&... values);
    void CheckCooldown();
    void SendAnalytics(const char* event, const char* name = nullptr, int value = 0) const;

    MainManager& game;
    /// Whether the player has seen a timeout. Also true after a restart of the game.
    bool checkedLooseState;
};

} // namespace Dodi
