/*
 * Keeps the purchases and bought products of the player in the PurchasesStorage record. Each
 * method fetches the record through Storage anew, and those that change it mark it for saving
 * afterwards, since its cached text would otherwise be written again.
 */
#include "app/storage/PurchasesStorage.h"

#include "app/storage/StorageManager.h"
#include "base/Text.h"

namespace Dodi {

std::string PurchaseInfoItem::ToString() const {
    return Base::Format("PurchaseInfo: dateUtc = {0}; moneySpend = {1}; id = {2}", purchaseDateUtc, moneySpend, id);
}

PurchasesStorage& PurchasesSavedData::Record() { return Storage::GetOrCreate<PurchasesStorage>(); }

void PurchasesSavedData::AddPurchase(PurchaseInfoItem purchase) {
    Record().AllPurchases.push_back(std::move(purchase));
    Record().IsPayer = true;
    Storage::MarkForSaving<PurchasesStorage>();
}

float PurchasesSavedData::MoneySpent() {
    float sum = 0;
    for (const PurchaseInfoItem& purchase : AllPurchases()) sum += purchase.moneySpend;
    return sum;
}

void PurchasesSavedData::MarkEntityAsBought(const std::string& entityId, bool value) {
    Record().BoughtEntities[entityId] = value;
    Storage::MarkForSaving<PurchasesStorage>();
}

// A product that was marked with false counts the same as one that was never marked. The lookup
// uses find, so that asking doesn't add an entry.
bool PurchasesSavedData::IsEntityBought(const std::string& entityId) {
    const auto& bought = Record().BoughtEntities;
    const auto entity = bought.find(entityId);
    return entity != bought.end() && entity->second;
}

} // namespace Dodi
