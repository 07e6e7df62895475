/*
 * Chooses the quote of the loading screen: a saved record keeps its number and the day of the
 * choice, and the first request on a different day moves on to the next number.
 */
#include "meta/start/LoadingQuotes.h"

#include "app/storage/StorageManager.h"
#include "base/DateTime.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Dodi {

void LoadingQuotesStorage::Describe(Base::Fields& f) {
    f("CurrentQuoteNumber", CurrentQuoteNumber)("QuouteDay", QuouteDay);
}

int LoadingQuotesStorage::Today() { return Engine::App().clock.LocalNow().Day(); }

std::string QuoteOfTheDay(StorageManager& storage) {
    constexpr int quoteCount = 40;
    auto& record = storage.GetOrCreateItem<LoadingQuotesStorage>();
    if (const int today = LoadingQuotesStorage::Today(); today != record.QuouteDay) {
        // Wraps around at the end: 38 becomes 39, and 39 becomes 0.
        record.CurrentQuoteNumber = (record.CurrentQuoteNumber + 1) % quoteCount;
        record.QuouteDay = today;
        storage.MarkForSaving<LoadingQuotesStorage>();
    }
    return "loadingscreen_quote" + std::to_string(record.CurrentQuoteNumber);
}

} // namespace Dodi
