/*
 * Converts tick counts to and from calendar fields, texts and a packed binary number. Parsing runs
 * on a Reader that reads on after a mistake and records it in `valid`, so callers check once at
 * the end; DateParts then checks the ranges. Reading and writing by pattern share ForEachPiece().
 * Local time depends on the device's offset, looked up for the date in question.
 */
#include "base/DateTime.h"

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <stdexcept>

namespace Base {

namespace {

using std::chrono::year_month_day;

constexpr int fractionDigits = 7;

std::int64_t TicksOf(const year_month_day& day) {
    return DateTime::TicksAtUnixStart + std::chrono::sys_days(day).time_since_epoch().count() * TimeSpan::TicksPerDay;
}

year_month_day CalendarDay(DateTime date) {
    // The time of day goes first, so that the division is exact. Otherwise it would round towards
    // zero and move times before 1970 to the next day: noon of 31 December 1969 is -0.5 days,
    // which would become 0, 1 January 1970.
    const auto days = (date.Ticks() - DateTime::TicksAtUnixStart - date.TimeOfDay().Ticks()) / TimeSpan::TicksPerDay;
    return std::chrono::sys_days(std::chrono::days(days));
}

TimeSpan DeviceOffsetAt(std::int64_t utcTicks) {
    const auto seconds = static_cast<std::time_t>((utcTicks - DateTime::TicksAtUnixStart) / TimeSpan::TicksPerSecond);
    std::tm local{};
    localtime_r(&seconds, &local);
    return TimeSpan(local.tm_gmtoff / 60 * TimeSpan::TicksPerMinute);
}

void AppendPadded(std::string& text, std::int64_t number, std::size_t digits) {
    const std::string unpadded = std::to_string(number);
    if (unpadded.size() < digits) text.append(digits - unpadded.size(), '0');
    text += unpadded;
}

/// Appends the fraction of a second, such as ".5"; nothing if `ticks` is 0.
void AppendFraction(std::string& text, std::int64_t ticks) {
    if (ticks == 0) return;
    text += '.';
    // 50'000 ticks are padded to "0050000" and then cut to ".005". `ticks` must be less than a
    // second.
    AppendPadded(text, ticks, fractionDigits);
    text.erase(text.find_last_not_of('0') + 1);
}

/// Reads numbers and characters from the start of a text. `valid` becomes false if a required one is missing. Take()
/// reads optional characters, and never changes `valid`.
class Reader {
public:
    explicit Reader(std::string_view text) : unread(text) {}

    bool Take(char expected) {
        if (unread.empty() || unread[0] != expected) return false;
        unread.remove_prefix(1);
        return true;
    }
    void Expect(char expected) { valid = Take(expected) && valid; }
    std::int64_t Number(std::size_t minDigits, std::size_t maxDigits) {
        // With 9 digits at most, the number fits the int that DateParts makes of it.
        maxDigits = std::min<std::size_t>(maxDigits, 9);
        std::int64_t number = 0;
        std::size_t digits = 0;
        for (; digits < maxDigits && digits < unread.size() && unread[digits] >= '0' && unread[digits] <= '9'; ++digits)
            number = number * 10 + (unread[digits] - '0');
        valid = valid && digits >= minDigits;
        unread.remove_prefix(digits);
        return number;
    }
    std::int64_t Fraction(std::size_t minDigits, std::size_t maxDigits) {
        const auto sizeBefore = unread.size();
        auto ticks = Number(minDigits, std::min<std::size_t>(maxDigits, fractionDigits));
        // Scales what was read to ticks: "25" has 2 digits, so it is multiplied by ten 5 times, to
        // 2'500'000.
        for (auto digits = sizeBefore - unread.size(); digits < fractionDigits; ++digits) ticks *= 10;
        return ticks;
    }
    /// Reads "HH:mm:ss", with or without a fraction. "HH:mm" is valid, too, unless `needsSeconds` is set.
    TimeSpan Time(bool needsSeconds) {
        const auto hours = Number(2, 2);
        Expect(':');
        const auto minutes = Number(2, 2);
        std::int64_t seconds = 0, fraction = 0;
        if (needsSeconds || (!unread.empty() && unread[0] == ':')) {
            Expect(':');
            seconds = Number(2, 2);
            if (Take('.')) {
                fraction = Fraction(1, fractionDigits);
                while (!unread.empty() && unread[0] >= '0' && unread[0] <= '9') unread.remove_prefix(1);
            }
        }
        valid = valid && hours < 24 && minutes < 60 && seconds < 60;
        return TimeSpan(((hours * 60 + minutes) * 60 + seconds) * TimeSpan::TicksPerSecond + fraction);
    }

    std::string_view unread;
    bool valid = true;
};

// Fields of a date, not yet checked. Those that a pattern leaves out keep their defaults, so
// "HH:mm" gives a time on 1 January of year 1.
struct DateParts {
    std::int64_t year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, fraction = 0;

    std::optional<DateTime> ToDate() const {
        const year_month_day date(std::chrono::year(static_cast<int>(year)),
                                  std::chrono::month(static_cast<unsigned>(month)),
                                  std::chrono::day(static_cast<unsigned>(day)));
        const auto within = [](std::int64_t value, std::int64_t end) { return value >= 0 && value < end; };
        // The raw numbers are checked besides `date`, because chrono stores months and days in a
        // small type, where 257 could turn into a valid 1. Month 0 and 30 February pass the ranges
        // and fail in ok().
        if (year < 1 || year > 9999 || !within(month, 13) || !within(day, 32) || !date.ok() || !within(hour, 24) ||
            !within(minute, 60) || !within(second, 60))
            return {};
        return DateTime(TicksOf(date) + ((hour * 60 + minute) * 60 + second) * TimeSpan::TicksPerSecond + fraction);
    }
};

/// Part of a date pattern: `count` times a letter such as "y", or (if `count` is 0) a character that stands for itself.
struct PatternPiece {
    char character;
    std::size_t count;
};

// Splits a pattern and calls `visit` for its pieces from left to right: "dd-MM" gives d with count
// 2, "-" with count 0 and M with count 2. Quotes are not visited; they only switch letters to
// plain characters, and an unclosed one lasts until the end.
template <class Visit>
void ForEachPiece(std::string_view pattern, Visit&& visit) {
    bool quoted = false;
    for (std::size_t i = 0; i < pattern.size();) {
        const char character = pattern[i];
        if (character == '\'') {
            quoted = !quoted;
            ++i;
        } else if (quoted || std::string_view("dMyHhmsf").find(character) == std::string_view::npos) {
            visit(PatternPiece{character, 0});
            ++i;
        } else {
            const auto end = std::min(pattern.find_first_not_of(character, i), pattern.size());
            visit(PatternPiece{character, end - i});
            i = end;
        }
    }
}

std::int64_t PowerOfTen(std::size_t exponent) { return exponent == 0 ? 1 : 10 * PowerOfTen(exponent - 1); }

} // namespace

std::string TimeSpan::ToText() const {
    std::string text;
    if (ticks < 0) text += '-';
    // Each part gets its own absolute value, because Min as a whole has no positive counterpart.
    const auto part = [&](std::int64_t unit, int count) { return std::abs(ticks / unit % count); };
    if (Days() != 0) text += std::to_string(std::abs(Days())) + '.';
    AppendPadded(text, part(TicksPerHour, 24), 2);
    text += ':';
    AppendPadded(text, part(TicksPerMinute, 60), 2);
    text += ':';
    AppendPadded(text, part(TicksPerSecond, 60), 2);
    AppendFraction(text, part(1, TicksPerSecond));
    return text;
}

std::optional<TimeSpan> TimeSpan::FromText(std::string_view text) {
    Reader reader(text);
    const bool negative = reader.Take('-');
    std::int64_t days = 0;
    // A point before the first colon ends the days, a later one starts the fraction. Without
    // either, both searches return npos and no days are read.
    if (const auto point = reader.unread.find('.'); point < reader.unread.find(':')) {
        days = reader.Number(1, 8);
        reader.Expect('.');
    }
    const TimeSpan time = reader.Time(true);
    if (!reader.valid || !reader.unread.empty()) return {};
    // Computed as a negative span, because the range is one tick larger on that side.
    const TimeSpan negativeSpan = -FromDays(static_cast<double>(days)) - time;
    // So "-10675199.02:48:05.4775808" gives exactly Min, and the same text without the sign stops
    // at Max.
    return negative ? negativeSpan : -negativeSpan;
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
    const auto date = DateParts{year, month, day, hour, minute, second}.ToDate();
    if (!date) throw std::out_of_range("no such date");
    *this = *date;
}

DateTime DateTime::FromUnixSeconds(double seconds) {
    return DateTime(DateTime::TicksAtUnixStart, DateKind::Utc) + TimeSpan::FromSeconds(seconds);
}
double DateTime::UnixSeconds() const { return TimeSpan(ticks - DateTime::TicksAtUnixStart).TotalSeconds(); }

int DateTime::Year() const { return int(CalendarDay(*this).year()); }
int DateTime::Month() const { return static_cast<int>(unsigned(CalendarDay(*this).month())); }
int DateTime::Day() const { return static_cast<int>(unsigned(CalendarDay(*this).day())); }
int DateTime::DayOfYear() const { return (*this - DateTime(Year(), 1, 1)).Days() + 1; }

DateTime DateTime::AddMonths(int months) const {
    const auto from = CalendarDay(*this);
    // Counts months from year 0, so January of year 1 is 12. 31 January 2024 plus one month is
    // 24'289: year 2024, remainder 1, hence February, and the day drops to 29.
    const std::int64_t month =
        int(from.year()) * 12 + static_cast<int>(unsigned(from.month())) - 1 + std::int64_t(months);
    if (month < 12) return Never.As(kind);
    if (month >= 10'000 * 12) return Latest.As(kind);
    const auto target =
        std::chrono::year(static_cast<int>(month / 12)) / std::chrono::month(static_cast<unsigned>(month % 12 + 1));
    const auto lastDay = (target / std::chrono::last).day();
    return DateTime(TicksOf(target / std::min(from.day(), lastDay)) + TimeOfDay().Ticks(), kind);
}

// The product is a double because 12 * years may exceed an int.
DateTime DateTime::AddYears(int years) const { return AddMonths(Truncate(12.0 * years)); }

DateTime DateTime::ToUtc(TimeSpan offset) const {
    // The comparison ignores the kind, so Never and Latest are recognised with any kind.
    const bool staysSame = kind == DateKind::Utc || *this == Never || *this == Latest;
    return (staysSame ? *this : *this - offset).As(DateKind::Utc);
}

DateTime DateTime::ToLocal(TimeSpan offset) const {
    const bool staysSame = kind == DateKind::Local || *this == Never || *this == Latest;
    return (staysSame ? *this : *this + offset).As(DateKind::Local);
}

DateTime DateTime::ToLocal() const { return ToLocal(DeviceOffsetAt(ticks)); }

TimeSpan DateTime::DeviceOffset() const {
    // The lookup needs UTC, which a local date can only give once its offset is known. So the
    // first lookup takes the local ticks for UTC, and the second corrects it. In a zone that goes
    // from 1 to 2 hours ahead at 01:00 UTC, local 01:30 of that day first gives 2 hours; the
    // second lookup, at 23:30 UTC of the day before, gives 1 hour.
    const TimeSpan estimate = DeviceOffsetAt(ticks);
    return kind == DateKind::Utc ? estimate : DeviceOffsetAt(ticks - estimate.Ticks());
}

std::string DateTime::ToText() const {
    std::string text = ToText("yyyy-MM-ddTHH:mm:ss");
    AppendFraction(text, ticks % TimeSpan::TicksPerSecond);
    if (kind == DateKind::Utc) text += 'Z';
    if (kind == DateKind::Local) {
        const TimeSpan offset = DeviceOffset();
        // The sign is written apart from the hours, which are 0 for an offset of -00:30.
        text += offset < TimeSpan() ? '-' : '+';
        AppendPadded(text, std::abs(offset.Hours()), 2);
        text += ':';
        AppendPadded(text, std::abs(offset.Minutes()), 2);
    }
    return text;
}

std::optional<DateTime> DateTime::FromText(std::string_view text) {
    constexpr std::size_t dayLength = 10;
    // This pattern matches exactly 10 characters, so once `day` is set, the substr() for the time
    // cannot start beyond the end of the text.
    const auto day = FromText(text.substr(0, dayLength), "yyyy-MM-dd");
    if (!day || text.size() == dayLength) return day;

    Reader reader(text.substr(dayLength));
    if (!reader.Take('T')) reader.Expect(' ');
    const DateTime date = *day + reader.Time(false);
    const bool isUtc = reader.Take('Z');
    const bool isBehind = !isUtc && reader.Take('-');
    const bool hasOffset = isBehind || (!isUtc && reader.Take('+'));
    TimeSpan offset;
    if (hasOffset) offset = reader.Time(false);
    if (!reader.valid || !reader.unread.empty()) return {};
    // The offset of the text is not kept: "12:00+02:00" becomes 10:00 UTC, then the time in the
    // device's zone.
    if (hasOffset) return date.ToUtc(isBehind ? -offset : offset).ToLocal();
    return date.As(isUtc ? DateKind::Utc : DateKind::Unset);
}

std::string DateTime::ToText(std::string_view pattern) const {
    std::string text;
    const TimeSpan time = TimeOfDay();
    ForEachPiece(pattern, [&](PatternPiece piece) {
        const auto number = [&](std::int64_t value) { AppendPadded(text, value, piece.count); };
        if (piece.count == 0) {
            text += piece.character;
            return;
        }
        switch (piece.character) {
        case 'y': number(piece.count > 2 ? Year() : Year() % 100); break;
        case 'M': number(Month()); break;
        case 'd': number(Day()); break;
        case 'H': number(time.Hours()); break;
        case 'h': number((time.Hours() + 11) % 12 + 1); break;
        case 'm': number(time.Minutes()); break;
        case 's': number(time.Seconds()); break;
        case 'f':
            // number() refers to `piece`, so the lowered count also sets the width. For "fff",
            // 1'234'567 ticks are divided by 10'000 and give "123".
            piece.count = std::min<std::size_t>(piece.count, fractionDigits);
            number(ticks % TimeSpan::TicksPerSecond / PowerOfTen(fractionDigits - piece.count));
            break;
        }
    });
    return text;
}

std::optional<DateTime> DateTime::FromText(std::string_view text, std::string_view pattern) {
    Reader reader(text);
    DateParts parts;
    ForEachPiece(pattern, [&](PatternPiece piece) {
        // A single letter takes one or two digits, a run of two to nine exactly its count, so
        // "yyyyMMdd" can be read without separators.
        const auto number = [&] { return reader.Number(piece.count, std::max<std::size_t>(piece.count, 2)); };
        if (piece.count == 0) {
            reader.Expect(piece.character);
            return;
        }
        switch (piece.character) {
        case 'y':
            parts.year = number();
            // 49 becomes 2049, 50 becomes 1950.
            if (piece.count <= 2) parts.year += parts.year < 50 ? 2000 : 1900;
            break;
        case 'M': parts.month = number(); break;
        case 'd': parts.day = number(); break;
        case 'H': parts.hour = number(); break;
        // 12 becomes 0, the first hour of the half day. No letter tells the halves apart, so the
        // hour stays below 12.
        case 'h': parts.hour = number() % 12; break;
        case 'm': parts.minute = number(); break;
        case 's': parts.second = number(); break;
        case 'f': parts.fraction = reader.Fraction(piece.count, piece.count); break;
        }
    });
    return reader.valid && reader.unread.empty() ? parts.ToDate() : std::nullopt;
}

// Format of the binary form: the two upper bits hold the kind. Local time is stored in UTC; if that lies before year 1,
// binaryRange is added.
constexpr std::int64_t binaryRange = std::int64_t(1) << 62;

std::int64_t DateTime::ToBinary() const {
    // The last tick is below 2^62, so the ticks leave the two upper bits free.
    if (kind != DateKind::Local) return ticks | (kind == DateKind::Utc ? binaryRange : 0);
    const std::int64_t utc = ticks - DeviceOffset().Ticks();
    // The sign bit marks local time. 00:30 on the first day, one hour ahead of UTC, is
    // -18'000'000'000 ticks in UTC and is stored as 2^62 less 18'000'000'000.
    return (utc < 0 ? utc + binaryRange : utc) | std::numeric_limits<std::int64_t>::min();
}

std::optional<DateTime> DateTime::FromBinary(std::int64_t binary) {
    std::int64_t ticks = binary & (binaryRange - 1);
    DateKind kind = binary & binaryRange ? DateKind::Utc : DateKind::Unset;
    if (binary < 0) {
        kind = DateKind::Local;
        // Undoes the addition in ToBinary(). The last tick lies far more than a day below 2^62, so
        // later dates are not mistaken for times before year 1.
        if (ticks > binaryRange - TimeSpan::TicksPerDay) ticks -= binaryRange;
        ticks += DeviceOffsetAt(DateTime(ticks).Ticks()).Ticks();
        if (ticks < 0) ticks += TimeSpan::TicksPerDay; // the device was in another time zone then
    }
    // The constructor would move such a number into the range instead of refusing it.
    if (ticks < 0 || ticks > lastTick) return {};
    return DateTime(ticks, kind);
}

} // namespace Base
