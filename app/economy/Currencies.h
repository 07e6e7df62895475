#pragma once

#include "app/economy/Consumables.h"

namespace Dodi {

class BaseDataConfig;

enum class CurrencyType : std::int32_t { None, Soft, Hard };

/// Soft currency: the stars that pay for the renovation. Hard currency: the coins that pay for everything else.
class Currencies {
public:
    /// `data` has the amounts of a new player.
    Currencies(Consumables& consumables, const BaseDataConfig& data) : consumables(consumables), data(data) {}

    Base::Signal<CurrencyType, int /*balance*/> CurrencyChanged;

    int GetSoftCurrency() const;
    int GetHardCurrency() const;
    /// Returns `defaultBalance` if the player has never had any.
    static int GetHardCurrency(int defaultBalance);

    void AddSoftCurrency(int value, bool notify = true);
    /// Returns false, and takes nothing, if the player has too few.
    bool TrySpendSoftCurrency(int value, bool notify = true);

    void AddHardCurrency(int value, ExpenseType expenseType, const std::string& reason, bool notify = true);
    bool TrySpendHardCurrency(int value, const std::string& purpose, bool notify = true);
    /// Sets the balance without a report for analytics. The caller has to report the change.
    void SetHardCurrency(int value) { Set(CurrencyType::Hard, value, true); }

    /// Raises CurrencyChanged for both currencies, after changes that were made without `notify`.
    void NotifyCurrenciesUpdated();

private:
    void Set(CurrencyType type, int value, bool notify);
    void NotifyChanged(CurrencyType type, int value) const;

    Consumables& consumables;
    const BaseDataConfig& data;
};

} // namespace Dodi
