#pragma once

#include <array>

#include "base/String.h"

namespace vantrel {

/// How a language writes numbers.
struct NumberSigns {
    String DecimalSeparator;
    String GroupSeparator;  // between groups of three digits
    String NegativeSign;
};

/// How a language writes dates and times; the patterns are those of `ToString(date, pattern)`.
struct DatePatterns {
    String ShortDate;
    String LongDate;
    String ShortTime;
    String LongTime;
    String FullDateTime;
    String DateSeparator;
    String TimeSeparator;
    String Am;
    String Pm;
    std::array<String, 7> DayNames;  // from Sunday
    std::array<String, 7> ShortDayNames;
    std::array<String, 12> MonthNames;
    std::array<String, 12> MonthNamesWithDay;  // as they stand beside a day: "5 мая"
    std::array<String, 12> ShortMonthNames;
};

/// A language and country with their ways to write numbers and dates. Cultures live for ever: pass them by reference
/// and keep them by pointer.
class Culture {
public:
    String Name;      // "de-DE"; the invariant culture's is empty
    String Language;  // "de"
    NumberSigns Numbers;
    DatePatterns Dates;

    /// The one for everything that isn't shown to the player, and the default everywhere.
    static const Culture& Invariant();
    /// By a name as "de-DE", "pt_BR" or "ja"; a name without a known language throws `ArgumentException`.
    static const Culture& Of(std::string_view name);
    /// The one the device is set to; the invariant culture if it names none.
    static const Culture& Device();

    Culture(const Culture&) = delete;
    Culture& operator=(const Culture&) = delete;

private:
    Culture() = default;
    static const Culture* Find(std::string_view name);
    static const Culture* Make(const char* locale, String name);
};

}
