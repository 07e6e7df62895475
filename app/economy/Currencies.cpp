/*
 * Reads and changes the two balances in UserStorage, and passes additions and spendings of hard
 * currency on to Consumables, which counts free and paid coins apart. Writes go through Set(),
 * which marks the save before it notifies subscribers. A negative saved balance reads as the
 * configured default, so the first change starts from that amount.
 */
#include "app/economy/Currencies.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/Amounts.h"
#include "app/economy/UserStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"

namespace Dodi {

namespace {
int Balance(int stored, int defaultBalance) { return stored < 0 ? defaultBalance : stored; }
} // namespace

int Currencies::GetSoftCurrency() const {
    return Balance(Storage::GetOrCreate<UserStorage>().SoftCurrency, data.SoftCurrencyDefault);
}
int Currencies::GetHardCurrency() const { return GetHardCurrency(data.HardCurrencyDefault); }
int Currencies::GetHardCurrency(int defaultBalance) {
    return Balance(Storage::GetOrCreate<UserStorage>().HardCurrency, defaultBalance);
}

void Currencies::Set(CurrencyType type, int value, bool notify) {
    if (value < 0) return; // negative means "never set" in the save
    auto& user = Storage::GetOrCreate<UserStorage>();
    (type == CurrencyType::Hard ? user.HardCurrency : user.SoftCurrency) = value;
    Storage::MarkForSaving<UserStorage>();
    if (notify) NotifyChanged(type, value);
}

/// Exceptions of subscribers are only logged: the player has the currency by now.
void Currencies::NotifyChanged(CurrencyType type, int value) const {
    CurrencyChanged.RaiseGuarded([] { Engine::Log::Exception("a subscriber to changes of the currencies"); }, type,
                                 value);
}

void Currencies::AddSoftCurrency(int value, bool notify) {
    if (value < 0) return Engine::Log::Warning("Added soft currency must have positive value!");
    // Zero is skipped, so a balance that was never set keeps following the default instead of
    // being saved with its present value.
    if (value > 0) Set(CurrencyType::Soft, AddLimited(GetSoftCurrency(), value), notify);
}

bool Currencies::TrySpendSoftCurrency(int value, bool notify) {
    if (value < 0) Engine::Log::Warning("Decreased soft currency must have positive value!");
    if (value < 0 || value > GetSoftCurrency()) return false;
    if (value > 0) Set(CurrencyType::Soft, GetSoftCurrency() - value, notify);
    return true;
}

void Currencies::AddHardCurrency(int value, ExpenseType expenseType, const std::string& reason, bool notify) {
    if (value < 0) return Engine::Log::Warning("Added hard currency must have positive value!");
    if (value == 0) return;
    // Subscribers to CurrencyChanged run here, before Consumables has counted the coins.
    Set(CurrencyType::Hard, AddLimited(GetHardCurrency(), value), notify);
    consumables.Add(ConsumableType::HardCurrency, value, expenseType, reason);
}

bool Currencies::TrySpendHardCurrency(int value, const std::string& purpose, bool notify) {
    if (value < 0) Engine::Log::Warning("Decreased hard currency must have positive value!");
    // Read before Set(), because Spend() needs the amount held before the payment. If a new player
    // with a default of 100 pays 30, Spend() gets 100, counts all of it as free and leaves 70.
    const int balance = GetHardCurrency();
    if (value < 0 || value > balance) return false;
    // A price of 0 succeeds without a report, and Consumables::LastExpenseType() keeps the result
    // of an earlier spending.
    if (value == 0) return true;
    Set(CurrencyType::Hard, balance - value, notify);
    consumables.Spend(ConsumableType::HardCurrency, value, balance, purpose);
    return true;
}

// Both signals are raised even if a balance is unchanged, so subscribers must accept the same
// value twice.
void Currencies::NotifyCurrenciesUpdated() {
    NotifyChanged(CurrencyType::Hard, GetHardCurrency());
    NotifyChanged(CurrencyType::Soft, GetSoftCurrency());
}

} // namespace Dodi
