#pragma once

#include "app/storage/StorageItem.h"

namespace Dodi {

class StorageManager;

/// What players read while the game loads: another quote each day.
class LoadingQuotesStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LoadingQuotes";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentQuoteNumber = 0;
    std::int32_t QuouteDay = Today(); // of the month, on which it was new
    void Describe(Base::Fields& f) override;

    static int Today();
};

/// Its term.
std::string QuoteOfTheDay(StorageManager& storage);

} // namespace Dodi
