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
    constexpr int quotes = 40;
    auto& shown = storage.GetOrCreateItem<LoadingQuotesStorage>();
    if (const int today = LoadingQuotesStorage::Today(); today != shown.QuouteDay) {
        shown.CurrentQuoteNumber = (shown.CurrentQuoteNumber + 1) % quotes;
        shown.QuouteDay = today;
        storage.MarkForSaving<LoadingQuotesStorage>();
    }
    return "loadingscreen_quote" + std::to_string(shown.CurrentQuoteNumber);
}

} // namespace Dodi
