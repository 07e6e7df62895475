#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/economy/Amounts.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageItem.h"
#include "engine/drawing/Sprite.h"
#include "features/common/EventControllerConfig.h"

// Cascade event: for some days the player collects certain pieces in levels. They fill one step after the other, and
// each full step pays a reward.
namespace Dodi {

struct CascadeEventStep {
    std::int32_t TargetCount = 0;
    FeatureRewardPackConfig PackRewardInfo;
    void Describe(Base::Fields& f) { f("TargetCount", TargetCount, AnAmount)("PackRewardInfo", PackRewardInfo); }
};

struct CascadeEventConfig {
    std::string EventId, EventName; // EventName is the key of a text
    std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0;
    std::int32_t EventDurationTime = 0, StartEventMinimunTimeLeft = 0; // minutes
    Match3CellObject StatisticEventObject{};
    Engine::AssetLink<Engine::Sprite> collectionItemIconRef; // may be part of the event's download package
    std::string StartEventFrame = "CascadeEventStartWindow", EventFrame = "CascadeEventWindow";
    /// Templates of the event's button, and of the button that announces it. Empty: the default.
    std::string metaScreenControlPrefabRef, metaScreenAnnonceControlPrefabRef;
    std::string StartEventWindowItemCollectedLocalizationKey, OutOfMoveLoseItemCollectedLocalizationKey;
    std::string OutOfMoveLoseStepItemCollectedLocalizationKey;  // used if a victory would fill a step
    std::string EventWindowTooltipItemCollectedLocalizationKey; // not used; servers send it
    std::vector<CascadeEventStep> steps;

    /// Returns the time of the running event, or of the next one.
    WeeklyEventConfig::Range When(Base::DateTime now) const;
    /// Icon of the collected pieces. An empty sprite if it is missing.
    std::shared_ptr<Engine::Sprite> Icon() const;
    void Describe(Base::Fields& f);
};

class CascadeEventControllerConfig final : public EventControllerConfigWithInstance<CascadeEventControllerConfig> {
public:
    std::vector<CascadeEventConfig> cascadeEventsConfigs;
    /// Templates for the window that warns of losing a level: a bubble with the reward of a step, and the item with the
    /// collected pieces.
    std::string cascadeLoseRewardOutOfMovesBubbleRef, cascadeOutOfMovesLoseItemsControlRef;

    void Describe(Base::Fields& f) override;
};

class CascadeEventStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "CascadeEvent";
    static constexpr int StorageVersion = 1;

    std::int32_t CascadePlaysCount = 0; // events that have started for this player
    std::string CascadeEventId;         // empty = no event runs
    Base::DateTime CascadeEventEndsTime;
    std::vector<std::int32_t> CascadeEventAppliedRewardSteps; // indexes of the steps whose rewards were paid
    std::int32_t CascadeEventCurrentStep = 0, CascadeEventCurrentStepProgress = 0;
    std::int32_t TotalProgress = 0;
    std::int32_t LastPresentedStepNumber = 0; // full steps that the player has last seen, maybe in an earlier event

    void Describe(Base::Fields& f) override;
};

/// Progress of the running event: which steps are full, and which of them were paid. Has no state of its own besides
/// the config and the save.
class CascadeEventLogic {
public:
    CascadeEventLogic(const CascadeEventConfig& config, CascadeEventStorage& save) : Config(config), Save(save) {}

    const CascadeEventConfig& Config;
    CascadeEventStorage& Save;

    bool HasStep(int index) const { return index < std::ssize(Config.steps); }
    const CascadeEventStep& Step(int index) const { return Config.steps[static_cast<std::size_t>(index)]; }
    /// Returns true if all steps are full.
    bool IsFull() const { return !HasStep(Save.CascadeEventCurrentStep); }
    /// Returns true if all steps are full and paid.
    bool IsFinished() const { return IsFull() && StepsToPay().empty(); }
    /// Adds collected pieces. What is left after the last step is lost.
    void AddProgress(int amount);
    /// Returns the indexes of full steps that were not paid yet, in ascending order.
    std::vector<int> StepsToPay() const;
    /// Returns the same as StepsToPay(), and marks these steps as paid.
    std::vector<int> TakeStepsToPay();
};

} // namespace Dodi
