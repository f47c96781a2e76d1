#pragma once

#include "base/Enum.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Culture;
class FormatArg;
class Limit;

/// How many units a length of time is told in: one less than the number.
VANTREL_ENUM(DateFormatModes, int32_t, Single = 2, Short = 3, ThreeValues = 4, WithoutSeconds = 5, Full = 6)

VANTREL_ENUM(FormatRanges, int32_t, Thousand = 1000, Million = 1000000)

/// Short texts for lengths of time, large numbers and prices, in the player's language.
class FormatHelper {
public:
    struct TimeOptions {
        /// As a clock, "1 : 02 : 05", below one day.
        bool Colons = false;
        bool LongNames = false;
        /// Tells days in place of weeks.
        bool IgnoreWeeks = false;
        /// Also tells units of 0 behind the first.
        bool ShowEmptyValues = false;
        bool IncludeSeconds = true;
    };

    static String GetDateTimeString(TimeSpan time, DateFormatModes mode, const TimeOptions& options);
    static String GetDateTimeString(TimeSpan time, DateFormatModes mode) { return GetDateTimeString(time, mode, {}); }
    static String GetDateTimeString(TimeSpan time, bool includeSeconds) {
        return GetDateTimeString(time, DateFormatModes::WithoutSeconds, {.IncludeSeconds = includeSeconds});
    }
    static int32_t GetWeeksCount(TimeSpan time, bool ignoreWeeks) { return ignoreWeeks ? 0 : time.Days() / 7; }

    /// "12,004" for a whole number of four digits or more, absent for all else.
    static String Grouped(const FormatArg& value, const Culture& culture);
    /// A text that the player reads, with its whole numbers grouped.
    static String Fill(const Culture& culture, const String& format, const FormatArg* args, size_t count);
    /// What the player has, gets or pays: "12,004", "123.4K" and "2.5M".
    static String Amount(double count);
    /// "3/5", or "3" without a limit.
    static String AmountWithin(double count, const Limit& limit);
    /// "2.5%", or "2,5%" for some players.
    static String Percent(const FormatArg& value);
    /// Shortened from `rangeValue` on: "1.2K".
    static String FormatNumber(double count, double rangeValue);
    /// In thousands or, from the next range on, in millions. Numbers below `multiplier` times the range stay whole.
    static String FormatNumber(double count, double multiplier, FormatRanges range);

    static String PriceInUsd(double price);
};

}
