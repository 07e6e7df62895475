#pragma once

#include "app/economy/Consumables.h"

namespace Dodi {

class BaseDataConfig;

enum class CurrencyType : std::int32_t { None, Soft, Hard };

/// The stars that pay for the work on the house, and the coins that pay for everything else.
class Currencies {
public:
    /// The config says what a new player begins with.
    Currencies(Consumables& consumables, const BaseDataConfig& data) : consumables(consumables), data(data) {}

    Base::Signal<CurrencyType, int> CurrencyChanged;

    int GetSoftCurrency() const;
    int GetHardCurrency() const;
    /// So much where the player has never had any.
    static int GetHardCurrency(int otherwise);

    void AddSoftCurrency(int value, bool notify = true);
    /// False, and nothing is taken, when there is not enough.
    bool TrySpendSoftCurrency(int value, bool notify = true);

    void AddHardCurrency(int value, ExpenseType expenseType, const std::string& reason, bool notify = true);
    bool TrySpendHardCurrency(int value, const std::string& purpose, bool notify = true);
    /// For who has told statistics of it himself.
    void SetHardCurrency(int value) { Set(CurrencyType::Hard, value, true); }

    /// For changes that were kept quiet until somebody has shown them.
    void NotifyCurrenciesUpdated();

private:
    void Set(CurrencyType type, int value, bool notify);
    void Tell(CurrencyType type, int value) const;

    Consumables& consumables;
    const BaseDataConfig& data;
};

} // namespace Dodi
