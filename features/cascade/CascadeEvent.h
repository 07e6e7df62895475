#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageItem.h"
#include "engine/drawing/Sprite.h"
#include "features/common/EventControllerConfig.h"

/// An event of some days, in which the player collects pieces of the levels. They fill one step after the other, each
/// of which pays.
namespace Dodi {

struct CascadeEventStep {
    std::int32_t TargetCount = 0;
    FeatureRewardPackConfig PackRewardInfo;
    void Describe(Base::Fields& f) { FIELDS(f, TargetCount, PackRewardInfo); }
};

struct CascadeEventConfig {
    std::string EventId, EventName; // the name is a term
    std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0;
    std::int32_t EventDurationTime = 0, StartEventMinimunTimeLeft = 0; // minutes
    Match3CellObject StatisticEventObject{};
    Engine::AssetLink<Engine::Sprite> collectionItemIconRef; // it may come with the package of the event
    std::string StartEventFrame = "CascadeEventStartWindow", EventFrame = "CascadeEventWindow";
    /// Its own button, and the one that announces it, in place of the usual one.
    std::string metaScreenControlPrefabRef, metaScreenAnnonceControlPrefabRef;
    std::string StartEventWindowItemCollectedLocalizationKey, OutOfMoveLoseItemCollectedLocalizationKey;
    std::string OutOfMoveLoseStepItemCollectedLocalizationKey;  // when the level would fill a step
    std::string EventWindowTooltipItemCollectedLocalizationKey; // servers send it, no window has such a tooltip
    std::vector<CascadeEventStep> steps;

    /// That of this time, or the next one.
    WeeklyEventConfig::Range When(Base::DateTime now) const;
    /// Of its pieces. One that draws nothing where there is no such picture.
    std::shared_ptr<Engine::Sprite> Icon() const;
    void Describe(Base::Fields& f);
};

class CascadeEventControllerConfig final : public EventControllerConfigWithInstance<CascadeEventControllerConfig> {
public:
    std::vector<CascadeEventConfig> cascadeEventsConfigs;
    /// Templates for what a lost level costs, in place of the usual ones: the bubble with the prize of a step, and the
    /// pieces among the rest.
    std::string cascadeLoseRewardOutOfMovesBubbleRef, cascadeOutOfMovesLoseItemsControlRef;

    void Describe(Base::Fields& f) override;
};

class CascadeEventStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "CascadeEvent";
    static constexpr int StorageVersion = 1;

    std::int32_t CascadePlaysCount = 0; // events that this player has seen begin
    std::string CascadeEventId;         // empty while there is none
    Base::DateTime CascadeEventEndsTime;
    std::vector<std::int32_t> CascadeEventAppliedRewardSteps; // those that were paid
    std::int32_t CascadeEventCurrentStep = 0, CascadeEventCurrentStepProgress = 0;
    std::int32_t TotalProgress = 0;
    std::int32_t LastPresentedStepNumber = 0; // when the steps were last looked at

    void Describe(Base::Fields& f) override;
};

/// The steps of the event that runs: which of them are full, and which were paid. All that it has stands in its config
/// and in the save.
class CascadeEventLogic {
public:
    CascadeEventLogic(const CascadeEventConfig& config, CascadeEventStorage& save) : Config(config), Save(save) {}

    const CascadeEventConfig& Config;
    CascadeEventStorage& Save;

    bool HasStep(int index) const { return index < std::ssize(Config.steps); }
    const CascadeEventStep& Step(int index) const { return Config.steps[static_cast<std::size_t>(index)]; }
    /// No step is left to fill.
    bool IsFull() const { return !HasStep(Save.CascadeEventCurrentStep); }
    /// What is left after the last step is lost.
    void AddProgress(int amount);
    /// The full steps that were not paid yet, in their order.
    std::vector<int> StepsToPay() const;
    /// From now on they count as paid.
    std::vector<int> TakeStepsToPay();
};

} // namespace Dodi
