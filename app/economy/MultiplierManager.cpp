#include "app/economy/MultiplierManager.h"

#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace Dodi {

MultiplierStorage& MultiplierManager::Data() { return Storage::GetOrCreate<MultiplierStorage>(); }

void MultiplierManager::Save() { Storage::MarkForSaving<MultiplierStorage>(); }

Base::TimeSpan MultiplierManager::TimeLeft() const { return Data().MultiplierModeEndsTime - now(); }
int MultiplierManager::PlaysLeft() const { return Data().MultiplierPlaysCountAvailable; }

void MultiplierManager::StartOrExtendMultiplierMode(Base::TimeSpan duration) {
    Data().MultiplierModeEndsTime = std::max(Data().MultiplierModeEndsTime, now()) + duration;
    Save();
}

void MultiplierManager::IncreaseAvailablePlaysCount(int count) {
    Data().MultiplierPlaysCountAvailable += count;
    Save();
}

void MultiplierManager::DecreaseAvailablePlaysCount() {
    if (PlaysLeft() < 1) return;
    wasActiveInSession |= --Data().MultiplierPlaysCountAvailable == 0;
    Save();
}

MultiplyBonusTooltipContext MultiplierManager::GetTooltipContext() const {
    return {findCollections(), MultiplierFactor()};
}

MultiplyBonusTooltipContext MultiplierManager::GetTooltipContextByReward(const std::string& subtype) const {
    if (subtype != "x2" && subtype != "Count") Engine::Log::Warning("Not implemented multiplier subtype " + subtype);
    return {GetTooltipContext().icons, 2};
}

} // namespace Dodi
