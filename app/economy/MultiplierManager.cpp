#include "app/economy/MultiplierManager.h"

#include "app/storage/StorageManager.h"

#include <algorithm>

namespace Dodi {

MultiplierStorage& MultiplierManager::Data() { return Storage::GetOrCreate<MultiplierStorage>(); }

void MultiplierManager::Save() {
    Storage::MarkForSaving<MultiplierStorage>();
    Changed.Raise();
}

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

} // namespace Dodi
