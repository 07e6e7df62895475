#pragma once

#include "app/storage/StorageItem.h"

namespace Dodi {

class StorageManager;

/// Remembers which quote the loading screen shows. It changes every day.
class LoadingQuotesStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LoadingQuotes";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentQuoteNumber = 0;
    std::int32_t QuouteDay = Today(); // day of the month on which the quote was chosen
    void Describe(Base::Fields& f) override;

    static int Today();
};

/// Returns the key of the quote's text.
std::string QuoteOfTheDay(StorageManager& storage);

} // namespace Dodi
