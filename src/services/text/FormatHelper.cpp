#include "services/text/FormatHelper.h"

#include <cmath>
#include <vector>

#include "base/Limit.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "services/text/Localizer.h"

namespace vantrel {

namespace {

String InUnits(double count, double unit, const char* suffixKey) {
    return Format(AppModel::GetCurrentCulture(), "{0:#,#.#}{1}", RoundHalfToEven(count / unit, 1),
                  Localizer::SafeLocalize(suffixKey));
}
String Whole(double count) {
    const auto grouped = FormatHelper::Grouped(count, AppModel::GetCurrentCulture());
    return grouped.IsNull() ? ToString(count) : grouped;
}
String InThousands(double count) { return InUnits(count, 1e3, "command-shortening-thousand"); }
String InMillions(double count) { return InUnits(count, 1e6, "command-shortening-million"); }
String Short(double count) { return std::abs(count) < 1e6 ? InThousands(count) : InMillions(count); }

struct Unit {
    int32_t value;
    const char* key;
};

String Label(const Unit& unit, bool isLong) {
    return isLong ? Format(Localizer::SafeLocalize(String(unit.key) + "_long"), unit.value)
                  : Localizer::SafeLocalize(unit.key);
}

}

/// Returns how many units the text for a duration may have. For example, "2d 5h" has two units. Each value of
/// `DateFormatModes` is one higher than this number.
static int32_t MaxUnits(DateFormatModes mode) { return static_cast<int32_t>(mode) - 1; }

/// Rounds a duration to its largest unit. For example, 7:59 hours become 8 hours instead of 7.
static TimeSpan ToNearestUnit(TimeSpan time) {
    for (const auto unit : {TimeSpan::FromDays(1), TimeSpan::FromHours(1), TimeSpan::FromMinutes(1)})
        if (time >= unit) return TimeSpan((time.Ticks() + unit.Ticks() / 2) / unit.Ticks() * unit.Ticks());
    return time;
}

/// Formats a duration such as "2d 5h 10m" in the player's language. `mode` limits the number of units. Leaves out units
/// with the value 0, unless `options` says otherwise. With `options.Colons`, durations below one day have the form
/// "5 : 10 : 03".
String FormatHelper::GetDateTimeString(TimeSpan time, DateFormatModes mode, const TimeOptions& options) {
    // Round first, so that 59.9 seconds are shown as one minute.
    const int64_t wholeSeconds = ToInt64(RoundHalfToEven(time.TotalSeconds()));
    time = TimeSpan(wholeSeconds * TimeSpan::TicksPerSecond);
    const bool hasSingleUnit = mode == DateFormatModes::Single && !options.Colons;
    if (hasSingleUnit) time = ToNearestUnit(time);  // 7:59 hours become 8 hours
    const int32_t weeks = GetWeeksCount(time, options.IgnoreWeeks);
    const int32_t days = time.Days() - 7 * weeks;
    const Unit seconds = {time.Seconds(), "command_timeString_seconds"};

    const bool usesColons = options.Colons && !weeks && !days;
    const auto withLabel = [&](const Unit& unit) {
        return Format(options.LongNames ? "{0} {1} " : "{0}{1} ", unit.value, Label(unit, options.LongNames));
    };
    const int32_t maxUnits = usesColons ? 3 : MaxUnits(mode);  // with colons: hours, minutes and seconds
    const bool showsEmpty = usesColons || options.ShowEmptyValues;

    String text = "";
    int32_t unitCount = 0;  // the units that `text` already contains
    const auto add = [&](const Unit& unit) {
        if (usesColons)
            text = text + Format(unitCount ? " : {0:00}" : "{0}", unit.value);
        else
            text = text + withLabel(unit);
        ++unitCount;
    };
    if (weeks) add({weeks, "command_timeString_weeks"});
    for (const Unit& unit : {Unit{days, "command_timeString_days"}, Unit{time.Hours(), "command_timeString_hours"},
                             Unit{time.Minutes(), "command_timeString_minutes"}}) {
        const bool isShown = unit.value || (showsEmpty && unitCount);  // "0h" is only shown after a larger unit
        if (isShown && unitCount < maxUnits) add(unit);
    }
    const bool isBelowOneMinute = !unitCount;
    // A duration below one minute has the form "45s", even if colons are used.
    if (isBelowOneMinute && options.IncludeSeconds) return withLabel(seconds).Trim();
    if (options.IncludeSeconds && unitCount < maxUnits && (seconds.value || showsEmpty)) add(seconds);
    return text.Trim();
}

String FormatHelper::TimeLeft(TimeSpan remainingTime, DateFormatModes mode, const TimeOptions& options) {
    return remainingTime > TimeSpan() ? GetDateTimeString(remainingTime, mode, options) : String("");
}

String FormatHelper::Grouped(const FormatArg& value, const Culture& culture) {
    const auto plain = ToString(value, "");
    auto digits = plain.ViewOrEmpty();
    if (digits.starts_with('-')) digits.remove_prefix(1);
    if (digits.size() < 4 || digits.find_first_not_of("0123456789") != digits.npos) return nullptr;
    // `value` can also be a text that looks like a number, such as the player's name "2005". It must not get
    // separators. The format "N0" changes only real numbers, so `grouped` is then equal to `plain`.
    const auto grouped = ToString(value, "N0", culture);
    return grouped == plain ? String() : grouped;
}

String FormatHelper::Fill(const Culture& culture, const String& format, const FormatArg* args, size_t count) {
    std::vector<FormatArg> arguments(args, args + count);
    std::vector<String> grouped(count);  // `arguments` doesn't copy these texts, so keep them until the end
    for (size_t i = 0; i < count; ++i) {
        grouped[i] = Grouped(args[i], culture);
        if (!grouped[i].IsNull()) arguments[i] = grouped[i];
    }
    return FormatAll(culture, format, arguments.data(), count);
}

String FormatHelper::Percent(const FormatArg& value) { return Format(AppModel::GetCurrentCulture(), "{0}%", value); }

String FormatHelper::Amount(double count) {
    return std::abs(count) < 1e5 ? Format(AppModel::GetCurrentCulture(), "{0:N0}", count) : Short(count);
}

String FormatHelper::AmountWithin(double count, const Limit& limit) {
    return limit ? Format("{0}/{1}", Amount(count), Amount(*limit)) : Amount(count);
}

String FormatHelper::FormatNumber(double count, double rangeValue) {
    return -rangeValue < count && count < rangeValue ? Whole(count) : Short(count);
}

String FormatHelper::FormatNumber(double count, double multiplier, FormatRanges range) {
    const double size = std::abs(count);
    if (size >= multiplier * 1e6) return InMillions(count);
    return range == FormatRanges::Thousand && size >= multiplier * 1e3 ? InThousands(count) : Whole(count);
}

String FormatHelper::PriceInUsd(double price) { return Format(AppModel::GetCurrentCulture(), "{0} USD", price); }

}
