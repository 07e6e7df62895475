/*
 * Keeps a doubling bonus in MultiplierStorage, as an end time and as a number of plays, either of
 * which makes it active. Time runs out by the clock, plays through DecreaseAvailablePlaysCount().
 * `wasActiveInSession` is not saved and keeps the factor at 2 after the last play is used.
 */
#include "app/economy/MultiplierManager.h"

#include "app/economy/Amounts.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

MultiplierStorage& MultiplierManager::Data() { return Storage::GetOrCreate<MultiplierStorage>(); }

void MultiplierManager::Save() { Storage::MarkForSaving<MultiplierStorage>(); }

static WonTime TimeOf(MultiplierStorage& data) {
    return {data.MultiplierModeStartTime, data.MultiplierModeEndsTime, data.OlderMultiplierMode};
}

Base::TimeSpan MultiplierManager::TimeLeft() const {
    if (TimeOf(Data()).FollowClock(now())) Save();
    return Data().MultiplierModeEndsTime - now();
}
int MultiplierManager::PlaysLeft() const { return Data().MultiplierPlaysCountAvailable; }

void MultiplierManager::StartOrExtendMultiplierMode(Base::TimeSpan duration) {
    TimeOf(Data()).Extend(now(), duration);
    Save();
    OnMultiplierModeEndTimeChanged.Raise(Data().MultiplierModeEndsTime);
}

void MultiplierManager::IncreaseAvailablePlaysCount(int count) {
    Data().MultiplierPlaysCountAvailable = AddLimited(PlaysLeft(), count);
    Save();
}

void MultiplierManager::DecreaseAvailablePlaysCount(int count) {
    // Asking for 3 with 2 left takes 2, so the number can't fall below 0. With none left the
    // function returns before it could set `wasActiveInSession`.
    count = std::min(count, PlaysLeft());
    if (count < 1) return;
    Data().MultiplierPlaysCountAvailable -= count;
    wasActiveInSession |= PlaysLeft() == 0;
    Save();
}

MultiplyBonusTooltipContext MultiplierManager::GetTooltipContext() const {
    return {findCollections(), MultiplierFactor()};
}

MultiplyBonusTooltipContext MultiplierManager::GetTooltipContextByReward(const std::string& subtype) const {
    if (subtype != "x2") Engine::Log::Warning("Not implemented multiplier subtype " + subtype);
    // The factor is fixed, because the reward may be shown while no multiplier is active and
    // MultiplierFactor() is 1.
    return {GetTooltipContext().icons, 2};
}

} // namespace Dodi
