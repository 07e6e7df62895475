#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "features/common/EventControllerConfig.h"

/// The player and many others are on an island, and each level that he wins leads those to the next one who have not
/// dropped out. He shares a treasure with whoever is there at the end; a lost level ends it for him.
namespace Dodi {

class MainManager;

/// Without the end, which is the same when there is nothing between.
struct OpponentsRange {
    std::int32_t Min = 0, Max = 0;
    void Describe(Base::Fields& f) { f("Min", Min, {.atLeast = 0})("Max", Max, {.atLeast = 0}); }
};

struct FeatureConfigData {
    std::int32_t InitialOpponentsCount = 50;
    std::vector<OpponentsRange> OpponentsStages; // who is left after each level
    std::int32_t MaxVisibleOpponents = 12;
    float FakeAvatarsRatio = 0.5f; // of those who have no picture
    std::int32_t FinalCashReward = 0;
    Base::DateTime StartDate{2000, 1, 1};             // nothing happens before
    std::int32_t ActiveHours = 24;                    // from the start
    std::int32_t EventsDelayMinutes = 30;             // after a lost level
    std::int32_t StartHour = 12;                      // of each day
    std::vector<std::string> Match3BackgroundSprites; // of each stage
    std::string ExitMatch3LooseItemPrefab;            // among what a lost level costs; empty for the usual template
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
    std::string avatarId; // a sprite; "FakeAvatar:17" is "FakeAvatar17"
    std::string id;       // a letter, which is all of his name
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
    std::int32_t CurrentStage = 0; // levels won
    bool StartAnnounced = false;
    std::int32_t CurrentOpponentsCount = 0;
    std::vector<OpponentInfo> Opponents; // those who are seen
    Base::DateTime EndDate, LastEventFinishedTime;
    bool WonLastCompetition = false, LooseLastCompetitionByTime = false;
    bool Match3StartedButNotFinished = false, EventScreenFirstOpenTutorialShown = false;
    bool HasNotify = false;
    std::int32_t SentAnalyticsId = 0;

    void Describe(Base::Fields& f) override;
};

/// One competition after the other: the player may begin until an hour of the day, and has some hours then.
class CompetitionController {
public:
    CompetitionController(MainManager& game, const FeatureConfigData& config, TropicalQuestFeatureSave& save);

    const FeatureConfigData& Config;
    TropicalQuestFeatureSave& Save;

    Base::TimeSpan ActiveTimeLeft() const { return Save.EndDate - Now(); }
    /// Why the next one waits.
    enum class Ending { LostLevel, TimeOver, Treasure };
    Ending LastEnding() const;
    Base::TimeSpan LooseCooldownTimeLeft() const;
    Base::DateTime GetNextStartDate() const;
    /// Of everybody who is still there, with the player.
    int GetFinalCashReward() const { return Config.FinalCashReward / (Save.CurrentOpponentsCount + 1); }

    /// How many there were before the last level, and where the player was when his time ran out.
    int PreviousOpponentsCount = 0, LooseStageNumber = 0, LooseOpponentsCount = 0;
    bool WasWonInCurrentSession = false;

    /// Does what has become due.
    void Refresh();
    void StartChallenge();
    void OnMatch3Started();
    void OnMatch3Finished(bool won);
    void SetStage_ByCheats(int stage);
    void OnReadyToClaimRewards();
    void GiveFinalRewards();
    void WaitCooldown();
    /// The player knows that his time had run out.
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
    static void Log(const char* what, const Values&... values);
    void CheckCooldown();
    void Tell(const char* event, const char* name = nullptr, int value = 0) const;

    MainManager& game;
    bool checkedLooseState; // a restart counts as having seen it
};

} // namespace Dodi
