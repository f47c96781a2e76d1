#pragma once

#include "base/Enum.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Culture;
class FormatArg;
class Limit;

/// How many units a text about a duration may have. For example, "2d 5h" has two units. Each value is one higher than
/// the number of units: `Single` (2) allows one.
VANTREL_ENUM(DateFormatModes, int32_t, Single = 2, Short = 3, ThreeValues = 4, FourValues = 5, Full = 6)

VANTREL_ENUM(FormatRanges, int32_t, Thousand = 1000, Million = 1000000)

/// Formats durations, large numbers and prices as short texts in the player's language.
class FormatHelper {
public:
    struct TimeOptions {
        /// Uses the format "1 : 02 : 05" for durations below one day.
        bool Colons = false;
        bool LongNames = false;
        /// Shows "8d" instead of "1w 1d".
        bool IgnoreWeeks = false;
        /// Shows "1h 0m" instead of "1h".
        bool ShowEmptyValues = false;
        bool IncludeSeconds = true;
    };

    static String GetDateTimeString(TimeSpan time, DateFormatModes mode, const TimeOptions& options);
    static String GetDateTimeString(TimeSpan time, DateFormatModes mode) { return GetDateTimeString(time, mode, {}); }
    static String GetDateTimeString(TimeSpan time, bool includeSeconds) {
        return GetDateTimeString(time, DateFormatModes::FourValues, {.IncludeSeconds = includeSeconds});
    }
    /// Formats the time until something ends, or the time that something takes. Returns "" if this time is 0 or over.
    static String TimeLeft(TimeSpan remainingTime, DateFormatModes mode, const TimeOptions& options);
    static String TimeLeft(TimeSpan remainingTime, DateFormatModes mode) { return TimeLeft(remainingTime, mode, {}); }
    static int32_t GetWeeksCount(TimeSpan time, bool ignoreWeeks) { return ignoreWeeks ? 0 : time.Days() / 7; }

    /// Adds thousands separators to an integer, for example "12,004". Returns null if the value needs none, such as
    /// 999, 0.5 or a text.
    static String Grouped(const FormatArg& value, const Culture& culture);
    /// Replaces placeholders such as "{0}" in `format` by the arguments. Integers get thousands separators.
    static String Fill(const Culture& culture, const String& format, const FormatArg* args, size_t count);
    /// Formats an amount of something that the player has, receives or pays, such as "12,004", "123.4K" or "2.5M".
    static String Amount(double count);
    /// Returns a text like "3/5", or "3" if there is no limit.
    static String AmountWithin(double count, const Limit& limit);
    /// Returns a text like "2.5%". The decimal separator depends on the language.
    static String Percent(const FormatArg& value);
    /// Formats a number. Numbers from `rangeValue` on are shortened, for example to "1.2K".
    static String FormatNumber(double count, double rangeValue = 1000);
    /// Formats a number. Numbers from `multiplier` thousands on are shortened to a text like "12K", and numbers from
    /// `multiplier` millions on to a text like "12M". For example, a multiplier of 10 keeps "9,999", but shortens
    /// 10,000 to "10K". If `range` is `Million`, thousands aren't shortened.
    static String FormatNumber(double count, double multiplier, FormatRanges range);

    static String PriceInUsd(double price);
};

}
