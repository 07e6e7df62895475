#pragma once

#include "app/economy/Amounts.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/storage/StorageItem.h"
#include "features/common/EventControllerConfig.h"

// Pinata event: for some days, won levels bring candies. They fill one pinata after the other, and the player breaks
// the full ones.
namespace Dodi {

struct PinataInfo {
    std::string Id; // also the name of its sprite
    std::vector<RewardInfo> RewardInfos;
    std::int32_t Candies = 0; // for this pinata alone
    void Describe(Base::Fields& f) { f("Id", Id)("RewardInfos", RewardInfos)("Candies", Candies, AnAmount); }
};

class PinataConfig final : public EventControllerConfigWithInstance<PinataConfig> {
public:
    /// Time at which the event starts each week.
    struct StartEventTimeInfo {
        std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0;
        std::int32_t EventStartDuration = 0, StartEventMinimunTimeLeft = 0; // minutes
        void Describe(Base::Fields& f);
    };

    std::vector<StartEventTimeInfo> StartEventTimeInfos;
    std::vector<PinataInfo> PinataInfos;
    std::string pinataItemToShield = "features/pinata/Lollipop"; // icon that flies to the button

    const PinataInfo& At(int index) const { return PinataInfos[static_cast<std::size_t>(index)]; }
    /// Returns the last window that has begun. Leaves out those that start at one of `usedStarts`, unless all do.
    EventWindow CurrentWindow(Base::DateTime now, const std::vector<Base::DateTime>& usedStarts = {}) const;
    std::vector<FeatureStartEventTimeInfo> Times() const;
    void Describe(Base::Fields& f) override;
};

enum class PinataState : std::int32_t { Rest, InProgress, Completed };
ENUM_NAMES(PinataState, Rest, InProgress, Completed);

class PinataStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Pinata";
    static constexpr int StorageVersion = 1;

    Base::DateTime EndTime, StartTime;
    PinataState StateType = PinataState::Rest;
    std::int32_t CandiesProgress = 0, PinataProgress = 0; // collected candies; broken pinatas
    /// Index of the pinata on the button. Goes on even if the player does not break the full ones.
    std::int32_t PinataVisualProgress = 0;
    bool IsPinataFinished = false;             // the last level has filled the pinata on the button
    bool IsNeededToBeClosed = false;           // the event is over, and no full pinata is left
    std::int32_t LastScore = 0;                // candies of the last level
    std::int32_t LastMainWindowScoreScore = 0; // candies since the window was last open
    bool IsPinataWidgetShown = false;          // the player has opened the event with its button
    std::vector<Base::DateTime> LastDates;     // starts of past events, so that none begins twice
    std::int32_t PinataId = 0;                 // number of finished events

    /// Resets all progress of the event.
    void ClearProgress();
    void Describe(Base::Fields& f) override;
};

/// Progress along the pinatas: which of them are full with the collected candies, and which are broken.
class PinataChain {
public:
    PinataChain(const std::vector<PinataInfo>& pinatas, const PinataStorage& save)
        : PinataChain(pinatas, save, save.PinataProgress) {}
    /// Looks at the progress from the pinata `current` on, instead of the first unbroken one.
    PinataChain(const std::vector<PinataInfo>& pinatas, const PinataStorage& save, int current)
        : pinatas(pinatas), candies(save.CandiesProgress), broken(current) {}

    int Count() const { return static_cast<int>(pinatas.size()); }
    bool IsAllBroken() const { return broken >= Count(); }
    /// Index of the first unbroken pinata; if all are broken, of the last one.
    int Current() const { return std::min(broken, Count() - 1); }

    /// Returns the candies for this pinata and all before it.
    int Threshold(int pinata) const;
    int Total() const { return Threshold(Count() - 1); }

    int Needed() const { return pinatas[static_cast<std::size_t>(Current())].Candies; }
    /// Returns the candies in the current pinata, without the last `lastCandies`.
    int Earned(int lastCandies = 0) const {
        return std::clamp(candies - lastCandies - Threshold(Current() - 1), 0, Needed());
    }
    bool IsReady() const { return !IsAllBroken() && candies >= Threshold(Current()); }
    /// Returns true if there are more candies than the current pinata needs.
    bool IsOverfull() const { return !IsAllBroken() && candies > Threshold(Current()); }
    /// Returns the number of pinatas that are full with so many candies.
    int FullWith(int candyCount) const;
    /// Returns the number of full pinatas that are not broken yet, without the last `lastCandies`.
    int CountToBreak(int lastCandies = 0) const;

private:
    const std::vector<PinataInfo>& pinatas;
    const int candies, broken;
};

} // namespace Dodi
