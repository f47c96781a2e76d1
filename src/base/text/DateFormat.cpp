/*
 * Appends dates and durations to a `TextBuffer`. WriteDate() turns a one-letter format into one or
 * two patterns for WritePattern(), while WriteSpan() has one built-in layout and otherwise
 * interprets the pattern itself. Both read patterns through `Pattern`, which leaves the meaning of
 * a letter to its caller, so a character can be fine in a date and an error in a duration. A
 * malformed pattern throws `FormatException` during writing, so `to` may already hold the first
 * part of the output.
 */
#include "base/text/DateFormat.h"

#include <algorithm>
#include <charconv>

#include "base/Exception.h"
#include "base/text/Culture.h"
#include "base/text/TextBuffer.h"
#include "base/text/Utf16.h"

namespace vantrel {

namespace {

[[noreturn]] void FailFormat(std::string_view format) {
    throw FormatException(String::Concat({"Input string was not in the correct format: ", format}));
}

// Pads with zeros on the left but never cuts: 7 in two places is "07", and 2024 in three is
// "2024". Numbers shouldn't be negative, because the zeros go before the sign: -5 in three places
// would be "0-5".
void AddPadded(TextBuffer& to, int64_t number, size_t places) {
    char text[20];
    const auto size = static_cast<size_t>(std::to_chars(text, text + sizeof text, number).ptr - text);
    if (size < places) to.Add(places - size, '0');
    to.Add({text, size});
}

/// Writes the first `places` digits of the fraction of a second. `trim` leaves out zeros at the end: "5.250" becomes
/// "5.25". If only zeros are left, also removes the decimal point, which is already in `to`: "5.000" becomes "5".
void AddFraction(TextBuffer& to, int64_t ticks, size_t places, bool trim, std::string_view format) {
    constexpr size_t MostPlaces = 7;  // a second has 10^7 ticks
    if (places > MostPlaces) FailFormat(format);
    int64_t fraction = ticks % TimeSpan::TicksPerSecond;
    // Drops the digits that weren't asked for, without rounding: 2,500,000 ticks with three places
    // become 250. Rounding up could carry into the seconds, which are written separately.
    for (size_t i = places; i < MostPlaces; ++i) fraction /= 10;
    if (trim) {
        // `places` shrinks together with the digits, so zeros at the front survive: 500,000 with
        // seven places ends as 5 with two, "05". Checking `places` ends the loop for a fraction of
        // 0, which stays divisible by 10.
        while (places && fraction % 10 == 0) {
            fraction /= 10;
            --places;
        }
        if (!places) {
            if (to.View().ends_with('.')) to.Shorten(to.Size() - 1);
            return;
        }
    }
    AddPadded(to, fraction, places);
}

/// Splits a pattern into tokens. A token is a repeated letter such as "yyyy", or a quoted or escaped text.
class Pattern {
public:
    struct Token {
        char letter;  // 0 if this is plain text
        std::string_view text;
    };

    explicit Pattern(std::string_view format) : _format(format), _rest(format) {}

    bool Next(Token& token) {
        if (_rest.empty()) return false;
        const char c = _rest.front();
        size_t size = 1;
        token.letter = 0;
        if (c == '\'' || c == '"') {
            const auto end = _rest.find(c, 1);
            if (end == std::string_view::npos) FailFormat(_format);
            token.text = _rest.substr(1, end - 1);
            size = end + 1;
        } else if (c == '\\') {
            if (_rest.size() < 2) FailFormat(_format);
            token.text = _rest.substr(1, 1);
            size = 2;
        } else if (c == '%') {  // '%' before a single letter marks it as a pattern
            if (_rest.size() < 2 || _rest[1] == '%') FailFormat(_format);
            // Consumes only the '%'; the letter after it comes with the next call. "%d" thus
            // writes the day, while WriteDate() takes "d" alone for the short date.
            token.text = {};
        } else {
            while (size < _rest.size() && _rest[size] == c) ++size;
            token.letter = c;
            token.text = _rest.substr(0, size);
        }
        _rest.remove_prefix(size);
        return true;
    }

private:
    std::string_view _format;
    std::string_view _rest;
};

// Tells whether a pattern contains the day of the month, "d" or "dd"; longer runs are names of
// weekdays. It splits the pattern into tokens instead of searching for a 'd', so quoted letters
// don't count.
bool ShowsDay(std::string_view format) {
    Pattern pattern(format);
    for (Pattern::Token token; pattern.Next(token);)
        if (token.letter == 'd' && token.text.size() < 3) return true;
    return false;
}

/// Writes the difference between local time and UTC, such as "+02:00". `places` is the number of "z" in the pattern:
/// "zz" writes only the hours, "+02", and "z" writes "+2".
void WriteOffset(TextBuffer& to, DateTime time, size_t places) {
    // The kind of a time is `Utc`, `Local` or `Unspecified`. An unspecified time is treated as local time.
    const int64_t minutes =
        time.Kind() == DateTimeKind::Utc ? 0 : (time - time.ToUniversalTime()).Ticks() / TimeSpan::TicksPerMinute;
    // The sign comes from the whole difference, because the hours alone may be 0: -30 minutes is
    // "-00:30". The parts are then taken from the absolute value, so -210 gives 3 and 30.
    to.Add(minutes < 0 ? '-' : '+');
    const int64_t difference = std::abs(minutes);
    AddPadded(to, difference / 60, places == 1 ? 1 : 2);
    if (places < 3) return;
    to.Add(':');
    AddPadded(to, difference % 60, 2);
}

void WritePattern(TextBuffer& to, DateTime time, std::string_view format, const Culture& culture) {
    const auto& names = culture.Dates;
    Pattern pattern(format);
    for (Pattern::Token token; pattern.Next(token);) {
        const auto size = token.text.size();
        const auto two = std::min<size_t>(size, 2);
        switch (token.letter) {
        // One or two letters keep the last two digits: 2005 is "5" with "y" and "05" with "yy".
        // Longer runs write the full year.
        case 'y': AddPadded(to, size < 3 ? time.Year() % 100 : time.Year(), size); break;
        case 'M': {
            const auto month = static_cast<size_t>(time.Month());
            if (size < 3)
                AddPadded(to, time.Month(), size);
            else if (size == 3)
                to.Add(names.ShortMonthNames[month - 1]);
            else
                to.Add((ShowsDay(format) ? names.MonthNamesWithDay : names.MonthNames)[month - 1]);
            break;
        }
        case 'd':
            if (size < 3)
                AddPadded(to, time.Day(), size);
            else
                to.Add((size == 3 ? names.ShortDayNames : names.DayNames)[static_cast<size_t>(time.DayOfWeek())]);
            break;
        // Midnight and noon are both 12: hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12
        // + 1 = 1.
        case 'h': AddPadded(to, (time.Hour() + 11) % 12 + 1, two); break;
        case 'H': AddPadded(to, time.Hour(), two); break;
        case 'm': AddPadded(to, time.Minute(), two); break;
        case 's': AddPadded(to, time.Second(), two); break;
        case 'f':
        case 'F': AddFraction(to, time.Ticks(), size, token.letter == 'F', format); break;
        case 't': {
            const auto half = (time.Hour() < 12 ? names.Am : names.Pm).View();
            to.Add(size == 1 ? Utf16::Cut(half, 1) : half);
            break;
        }
        case 'z': WriteOffset(to, time, size); break;
        case 'K':
            // An unspecified time writes nothing here, although "zzz" would treat it as local.
            if (time.Kind() == DateTimeKind::Utc)
                to.Add('Z');
            else if (time.Kind() == DateTimeKind::Local)
                WriteOffset(to, time, 3);
            break;
        case ':':
            for (size_t i = 0; i < size; ++i) to.Add(names.TimeSeparator);
            break;
        case '/':
            for (size_t i = 0; i < size; ++i) to.Add(names.DateSeparator);
            break;
        // Besides quoted text, this writes characters without a meaning, such as the "T" and the
        // "Z" in the patterns of WriteDate().
        default: to.Add(token.text);
        }
    }
}

}

/// Writes a date in the given format. A single letter selects a pattern of the culture, for example "d" for the short
/// date. Longer formats are patterns themselves.
void WriteDate(TextBuffer& to, DateTime time, std::string_view format, const Culture& culture) {
    const auto& patterns = culture.Dates;
    const auto write = [&](std::string_view pattern) { WritePattern(to, time, pattern, culture); };
    const auto writeBoth = [&](std::string_view date, std::string_view clock) {
        write(date);
        to.Add(' ');
        write(clock);
    };
    if (format.size() > 1) return write(format);
    switch (format.empty() ? 'G' : format[0]) {
    case 'd': return write(patterns.ShortDate);
    case 'D': return write(patterns.LongDate);
    case 't': return write(patterns.ShortTime);
    case 'T': return write(patterns.LongTime);
    case 'f': return writeBoth(patterns.LongDate, patterns.ShortTime);
    case 'F': return write(patterns.FullDateTime);
    case 'g': return writeBoth(patterns.ShortDate, patterns.ShortTime);
    case 'G': return writeBoth(patterns.ShortDate, patterns.LongTime);
    // The following formats are the same in all cultures.
    case 's': return WritePattern(to, time, "yyyy-MM-ddTHH:mm:ss", Culture::Invariant());
    case 'u': return WritePattern(to, time, "yyyy-MM-dd HH:mm:ssZ", Culture::Invariant());
    case 'o':
    case 'O': return WritePattern(to, time, "yyyy-MM-ddTHH:mm:ss.fffffffK", Culture::Invariant());
    case 'r':
    // "GMT" needs the quotes, because its "M" would otherwise become the month.
    case 'R': return WritePattern(to, time, "ddd, dd MMM yyyy HH:mm:ss 'GMT'", Culture::Invariant());
    default: FailFormat(format);
    }
}

// The usual form leaves out the days and the fraction if they are 0, but never shortens the
// fraction: 1.5 seconds is "00:00:01.5000000". Any other format is a pattern, in which a single
// letter needs a '%', as in "%h".
void WriteSpan(TextBuffer& to, TimeSpan span, std::string_view format, const Culture& culture) {
    const bool isUsual = format.empty() || format == "c" || format == "t" || format == "T";
    if (format.size() == 1 && !isUsual) FailFormat(format);
    // Negating as `uint64_t` also works for the smallest `int64_t`, whose absolute value doesn't
    // fit into `int64_t`.
    const auto ticks = span.Ticks() < 0 ? 0 - static_cast<uint64_t>(span.Ticks()) : static_cast<uint64_t>(span.Ticks());
    // Counts whole units without those that fill the next larger one: 25 hours give 25 % 24 = 1
    // hour, next to 1 day. Nothing is larger than days, so UINT64_MAX leaves their number
    // unchanged.
    const auto part = [&](uint64_t unit, uint64_t count) { return static_cast<int64_t>(ticks / unit % count); };
    if (isUsual) {
        if (span.Ticks() < 0) to.Add('-');
        if (const auto days = part(TimeSpan::TicksPerDay, UINT64_MAX)) {
            AddPadded(to, days, 1);
            to.Add('.');
        }
        AddPadded(to, part(TimeSpan::TicksPerHour, 24), 2);
        to.Add(':');
        AddPadded(to, part(TimeSpan::TicksPerMinute, 60), 2);
        to.Add(':');
        AddPadded(to, part(TimeSpan::TicksPerSecond, 60), 2);
        if (const auto fraction = part(1, TimeSpan::TicksPerSecond)) {
            to.Add('.');
            AddPadded(to, fraction, 7);
        }
        return;
    }
    Pattern pattern(format);  // a pattern doesn't show the sign
    for (Pattern::Token token; pattern.Next(token);) {
        const auto size = token.text.size();
        const auto add = [&](int64_t number, size_t most) {
            // Limits the number of letters, not the value. WritePattern() shortens long runs such
            // as "HHH" to two places instead.
            if (size > most) FailFormat(format);
            AddPadded(to, number, size);
        };
        switch (token.letter) {
        case 'd': add(part(TimeSpan::TicksPerDay, UINT64_MAX), 8); break;
        case 'h': add(part(TimeSpan::TicksPerHour, 24), 2); break;
        case 'm': add(part(TimeSpan::TicksPerMinute, 60), 2); break;
        case 's': add(part(TimeSpan::TicksPerSecond, 60), 2); break;
        case 'f':
        case 'F':
            AddFraction(to, static_cast<int64_t>(ticks % TimeSpan::TicksPerSecond), size, token.letter == 'F', format);
            break;
        // An unescaped ':' or '.' arrives as a letter of its own and reaches the default case, so
        // "hh':'mm" works and "hh:mm" throws.
        case 0: to.Add(token.text); break;
        default: FailFormat(format);  // durations may contain only quoted or escaped text
        }
    }
}

}
