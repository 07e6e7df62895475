#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/storage/StorageItem.h"
#include "features/common/EventControllerConfig.h"

/// An event of some days, in which every won level brings candies. They fill one pinata after the other, and the player
/// breaks those that are full.
namespace Dodi {

struct PinataInfo {
    std::string Id; // the sprite of it
    std::vector<RewardInfo> RewardInfos;
    std::int32_t Candies = 0; // after those of the pinatas before
    void Describe(Base::Fields& f) { f("Id", Id)("RewardInfos", RewardInfos)("Candies", Candies); }
};

class PinataConfig final : public EventControllerConfigWithInstance<PinataConfig> {
public:
    /// Once a week.
    struct StartEventTimeInfo {
        std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0;
        std::int32_t EventStartDuration = 0, StartEventMinimunTimeLeft = 0; // minutes
        void Describe(Base::Fields& f);
    };

    std::vector<StartEventTimeInfo> StartEventTimeInfos;
    std::vector<PinataInfo> PinataInfos;
    std::string pinataItemToShield = "match3/CandyRed"; // what flies to its button

    /// The last one that has begun, of those that the player has not had.
    EventWindow CurrentWindow(Base::DateTime now, const std::vector<Base::DateTime>& had = {}) const;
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
    std::int32_t CandiesProgress = 0, PinataProgress = 0; // collected, and broken
    std::int32_t PinataVisualProgress = 0;                // the one on the button, which goes on without the player
    bool IsPinataFinished = false;                        // the last level has filled it
    bool IsNeededToBeClosed = false;                      // it is over, and nothing is left to break
    std::int32_t LastScore = 0;                           // candies of the last level
    std::int32_t LastMainWindowScoreScore = 0;            // since the window was last open
    bool IsPinataWidgetShown = false;                     // the player has found it behind its button
    std::vector<Base::DateTime> LastDates;                // no event begins twice
    std::int32_t PinataId = 0;                            // events that are over

    /// Nothing is collected, broken or seen yet.
    void ClearProgress();
    void Describe(Base::Fields& f) override;
};

/// How far the candies reach.
class PinataChain {
public:
    PinataChain(const std::vector<PinataInfo>& pinatas, const PinataStorage& save)
        : PinataChain(pinatas, save, save.PinataProgress) {}
    /// Seen from another one than that which hangs there.
    PinataChain(const std::vector<PinataInfo>& pinatas, const PinataStorage& save, int current)
        : pinatas(pinatas), candies(save.CandiesProgress), broken(current) {}

    int Count() const { return static_cast<int>(pinatas.size()); }
    bool IsAllBroken() const { return broken >= Count(); }
    /// The one that hangs there; the last one when all are broken.
    int Current() const { return std::min(broken, Count() - 1); }

    /// The candies for this pinata and all before it.
    int Threshold(int pinata) const;
    int Total() const { return Threshold(Count() - 1); }

    int Needed() const { return pinatas[static_cast<std::size_t>(Current())].Candies; }
    int Earned() const { return std::clamp(candies - Threshold(Current() - 1), 0, Needed()); }
    bool IsReady() const { return !IsAllBroken() && candies >= Threshold(Current()); }
    /// It has more than it needs.
    bool IsOverfull() const { return !IsAllBroken() && candies > Threshold(Current()); }
    /// So many are full with these candies.
    int FullWith(int count) const;
    /// Full ones that still hang there; or did so before the last candies came.
    int ToBreak(int lastCandies = 0) const;

private:
    const std::vector<PinataInfo>& pinatas;
    const int candies, broken;
};

} // namespace Dodi
