#pragma once

#include <array>

#include "base/String.h"

namespace vantrel {

/// The characters with which a language writes numbers.
struct NumberSigns {
    String DecimalSeparator;
    String GroupSeparator;  // between groups of three digits
    String NegativeSign;
};

/// The patterns and names with which a language writes dates and times. `Format.h` describes the patterns.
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
    std::array<String, 7> DayNames;  // starting with Sunday
    std::array<String, 7> ShortDayNames;
    std::array<String, 12> MonthNames;
    std::array<String, 12> MonthNamesWithDay;  // the form that is used next to a day: "5 мая"
    std::array<String, 12> ShortMonthNames;
};

/// The number and date formats of a language and country. Cultures are never destroyed, so they can be stored as
/// pointers.
class Culture {
public:
    String Name;      // such as "de-DE"; empty for the invariant culture
    String Language;  // such as "de"
    NumberSigns Numbers;
    DatePatterns Dates;

    /// The culture for texts that players don't see, such as files and the log. It writes 1,234.5 and 12/31/2020 on
    /// every device. Format() and ToString() use it if the caller passes no culture.
    static const Culture& Invariant();
    /// Finds a culture by a name such as "de-DE", "pt_BR" or "ja". Throws `ArgumentException` if the language is
    /// unknown.
    static const Culture& Of(std::string_view name);
    /// The culture that the device is set to, or the invariant culture if the device has none.
    static const Culture& Device();

    Culture(const Culture&) = delete;
    Culture& operator=(const Culture&) = delete;

private:
    Culture() = default;
    static const Culture* Find(std::string_view name);
    static const Culture* Make(const char* locale, String name);
};

}
