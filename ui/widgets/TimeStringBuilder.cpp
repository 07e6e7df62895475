/*
 * Turns times and large numbers into short texts. GetTimeString() lists the units from days to
 * seconds, skips those not needed and stops after two or three; the suffixes come from the current
 * language.
 */
#include "ui/widgets/TimeStringBuilder.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"

namespace Dodi {

namespace {

std::string SuffixOf(const char* term) {
    // A term that is not found gives an empty suffix, not an error.
    const std::string* suffix = Engine::App().languages.Find(term);
    return suffix ? *suffix : "";
}

} // namespace

std::string GetTimeString(Base::TimeSpan time, const TimeStringOptions& options) {
    // A larger unit brings in the smaller ones, so an exact day still shows its 0 hours.
    const bool hasDays = time.Days() > 0, hasHours = hasDays || time.Hours() > 0 || options.forceShowHours;
    const bool hasMinutes = hasHours || time.Minutes() > 0 || time.Seconds() > 0 || options.forceShowMinutes;
    const struct {
        bool isShown;
        int value;
        const char* suffix;
    } parts[] = {{hasDays, time.Days(), "timer.days"},
                 {hasHours, time.Hours(), "timer.hours"},
                 {hasMinutes, time.Minutes(), "timer.minutes"},
                 {hasMinutes, time.Seconds(), "timer.seconds"}};

    // Without suffixes, 5 hours, 3 minutes and 9 seconds give "5:03", or "5:03:09" with
    // forceShowSeconds.
    int remainingParts = hasHours && !hasDays && options.forceShowSeconds ? 3 : 2;
    std::string text;
    for (const auto& part : parts) {
        if (!part.isShown) continue;
        const bool isFirst = text.empty();
        if (!isFirst && !options.useLocalizedSuffixes) text += ':';
        // Only parts after the first are padded to two digits.
        text += Base::ToText(part.value, isFirst ? "" : "D2");
        if (options.useLocalizedSuffixes) text += SuffixOf(part.suffix) + ' ';
        if (--remainingParts == 0) break;
    }
    // Empty if less than a second is left and no option forces a part.
    return text.empty() ? options.atEnd : text;
}

std::string FormatHoursOnly(Base::TimeSpan time) {
    return Base::ToText(Base::Truncate(time.TotalHours())) + SuffixOf("timer.hours");
}

std::string FormatMinutesOnly(Base::TimeSpan time) {
    return Base::ToText(Base::Truncate(time.TotalMinutes())) + SuffixOf("timer.minutes");
}

std::string ShortFormat(int number) {
    const auto write = [number](double unit, const char* suffix) {
        // At most one decimal: 12,345 becomes "12.3K" and 4,000,000 becomes "4M".
        return Base::ToText(number / unit, "0.#") + suffix;
    };
    if (number >= 1'000'000'000) return write(1e9, "B");
    if (number >= 1'000'000) return write(1e6, "M");
    if (number >= 10'000) return write(1e3, "K");
    return Base::ToText(number);
}

} // namespace Dodi
