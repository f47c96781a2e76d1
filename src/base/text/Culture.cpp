#include "base/text/Culture.h"

#include <unicode/udat.h>
#include <unicode/uloc.h>
#include <unicode/unum.h>
#include <unicode/ustring.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>

#include "base/Exception.h"

namespace vantrel {

namespace {

void Check(UErrorCode error) {
    if (U_FAILURE(error))
        throw InvalidOperationException(String::Concat({"The culture data failed: ", u_errorName(error)}));
}

/// Returns the text that a function of ICU writes into a buffer.
template <class Write>
std::string Read(Write write) {
    UChar text[256];
    char bytes[3 * 256];  // a UTF-16 unit becomes up to three bytes
    int32_t size = 0;
    auto error = U_ZERO_ERROR;
    const int32_t units = write(text, 256, &error);
    u_strToUTF8(bytes, sizeof bytes, &size, text, units, &error);
    Check(error);
    return {bytes, static_cast<size_t>(size)};
}

void ReplaceAll(std::string& text, std::string_view what, std::string_view with) {
    for (auto at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

String LanguageOf(const char* locale) {
    char language[ULOC_LANG_CAPACITY];
    auto error = U_ZERO_ERROR;
    uloc_getLanguage(locale, language, sizeof language, &error);
    Check(error);
    return language;
}

constexpr const char* NarrowSpace = "\u202F";  // most fonts don't have this character

/// Converts a date pattern of the ICU library to the pattern letters of this program, which `Format.h` describes. For
/// example, "EEEE, d LLLL y" becomes "dddd, d MMMM yyyy".
String Converted(const std::string& pattern) {
    std::string result;
    bool quoted = false;
    for (size_t i = 0, size; i < pattern.size(); i += size) {
        const char c = pattern[i];
        size = std::min(pattern.find_first_not_of(c, i), pattern.size()) - i;  // equal characters in a row
        if (c == '\'') {
            if (size % 2) quoted = !quoted;  // two quotes together stand for a quote in the text
            result.append(size, c);
        } else if (quoted) {
            result.append(size, c);
        } else if (c == 'y') {
            result += "yyyy";  // two digits would make the century unclear
        } else if (c == 'E') {
            result += size > 3 ? "dddd" : "ddd";
        } else if (c == 'a' || c == 'B') {
            result += "tt";  // "AM" or "PM"
        } else {
            result.append(size, c == 'L' ? 'M' : c);
        }
    }
    ReplaceAll(result, NarrowSpace, " ");
    return result;
}

String Pattern(const char* locale, UDateFormatStyle date, UDateFormatStyle time) {
    auto error = U_ZERO_ERROR;
    const icu::LocalUDateFormatPointer format(udat_open(time, date, locale, nullptr, 0, nullptr, 0, &error));
    Check(error);
    return Converted(Read(
        [&](UChar* to, int32_t size, UErrorCode* e) { return udat_toPattern(format.getAlias(), false, to, size, e); }));
}

/// Returns the separator of a date pattern, for example "." for "dd.MM.yyyy".
String SeparatorOf(const String& pattern) {
    const auto text = pattern.View();
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    const auto start = std::find_if_not(std::find_if(text.begin(), text.end(), isLetter), text.end(), isLetter);
    const auto end = std::find_if(start, text.end(), isLetter);
    return std::string(start, end);
}

}

const Culture& Culture::Invariant() {
    static const Culture& culture = [&]() -> const Culture& {
        auto& made = *new Culture;
        made.Name = "";
        made.Language = "iv";  // stands for "invariant"; no real language has this code
        made.Numbers = {".", ",", "-"};
        made.Dates = {
            .ShortDate = "MM/dd/yyyy",
            .LongDate = "dddd, dd MMMM yyyy",
            .ShortTime = "HH:mm",
            .LongTime = "HH:mm:ss",
            .FullDateTime = "dddd, dd MMMM yyyy HH:mm:ss",
            .DateSeparator = "/",
            .TimeSeparator = ":",
            .Am = "AM",
            .Pm = "PM",
            .DayNames = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"},
            .ShortDayNames = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"},
            .MonthNames = {"January", "February", "March", "April", "May", "June", "July", "August", "September",
                           "October", "November", "December"},
            .MonthNamesWithDay = {},
            .ShortMonthNames = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"},
        };
        made.Dates.MonthNamesWithDay = made.Dates.MonthNames;
        return made;
    }();
    return culture;
}

const Culture* Culture::Make(const char* locale, String name) {
    std::unique_ptr<Culture> made(new Culture);
    made->Name = std::move(name);
    made->Language = LanguageOf(locale);

    auto error = U_ZERO_ERROR;
    const icu::LocalUNumberFormatPointer numbers(unum_open(UNUM_DECIMAL, nullptr, 0, locale, nullptr, &error));
    Check(error);
    const auto sign = [&](UNumberFormatSymbol symbol) {
        auto text = Read([&](UChar* to, int32_t size, UErrorCode* e) {
            return unum_getSymbol(numbers.getAlias(), symbol, to, size, e);
        });
        ReplaceAll(text, NarrowSpace, "\u00A0");
        return text;
    };
    // The minus sign is always a plain hyphen, because TryParse() accepts no other. In ICU, some languages have a
    // longer minus sign.
    made->Numbers = {sign(UNUM_DECIMAL_SEPARATOR_SYMBOL), sign(UNUM_GROUPING_SEPARATOR_SYMBOL), "-"};

    auto& dates = made->Dates;
    dates.ShortDate = Pattern(locale, UDAT_SHORT, UDAT_NONE);
    dates.LongDate = Pattern(locale, UDAT_FULL, UDAT_NONE);
    dates.ShortTime = Pattern(locale, UDAT_NONE, UDAT_SHORT);
    dates.LongTime = Pattern(locale, UDAT_NONE, UDAT_MEDIUM);
    dates.FullDateTime = dates.LongDate + " " + dates.LongTime;
    if (made->Language == "ko") {
        // For Korean, the game has its own patterns. They write AM or PM after the time, but before the time if there
        // is also a date. ICU always writes it before the time.
        dates.ShortTime = "h:mm tt";
        dates.LongTime = "h'시' mm'분' ss'초' tt";
        dates.FullDateTime = "yyyy'년' M'월' d'일' tt h'시' mm'분' ss'초'";
    }
    dates.DateSeparator = SeparatorOf(dates.ShortDate);
    dates.TimeSeparator = ":";

    const icu::LocalUDateFormatPointer names(udat_open(UDAT_SHORT, UDAT_SHORT, locale, nullptr, 0, nullptr, 0, &error));
    Check(error);
    const auto nameOf = [&](UDateFormatSymbolType type, size_t index) -> String {
        return Read([&](UChar* to, int32_t size, UErrorCode* e) {
            return udat_getSymbols(names.getAlias(), type, static_cast<int32_t>(index), to, size, e);
        });
    };
    dates.Am = nameOf(UDAT_AM_PMS, 0);
    dates.Pm = nameOf(UDAT_AM_PMS, 1);
    for (size_t i = 0; i < 7; ++i) {
        dates.DayNames[i] = nameOf(UDAT_WEEKDAYS, i + 1);
        dates.ShortDayNames[i] = nameOf(UDAT_SHORT_WEEKDAYS, i + 1);
    }
    for (size_t i = 0; i < 12; ++i) {
        dates.MonthNames[i] = nameOf(UDAT_STANDALONE_MONTHS, i);
        dates.MonthNamesWithDay[i] = nameOf(UDAT_MONTHS, i);
        dates.ShortMonthNames[i] = nameOf(UDAT_SHORT_MONTHS, i);
    }
    return made.release();
}

/// Returns the culture with a name such as "de-DE" or "de_DE", or null if there is no such language. Keeps the culture
/// for later calls with the same name.
const Culture* Culture::Find(std::string_view name) {
    struct Known {
        std::mutex lock;
        std::map<std::string, const Culture*, std::less<>> cultures;
    };
    static Known& known = *new Known;

    std::string tag(name);
    std::replace(tag.begin(), tag.end(), '_', '-');
    const std::lock_guard guard(known.lock);
    if (const auto found = known.cultures.find(tag); found != known.cultures.end()) return found->second;

    char locale[ULOC_FULLNAME_CAPACITY], normal[ULOC_FULLNAME_CAPACITY];
    int32_t read = 0;
    auto error = U_ZERO_ERROR;
    uloc_forLanguageTag(tag.c_str(), locale, sizeof locale, &read, &error);
    const auto size = uloc_toLanguageTag(locale, normal, sizeof normal, true, &error);
    // Return null for invalid names. ICU reports no error in two cases. If only the start of the name is valid, ICU
    // uses only this start, and `read` is its length. If the language doesn't exist, it has an empty ISO code.
    if (U_FAILURE(error) || static_cast<size_t>(read) != tag.size() || !*uloc_getISO3Language(locale)) return nullptr;
    // The game has only Gregorian dates, but in some countries, ICU uses another calendar with other patterns.
    uloc_setKeywordValue("calendar", "gregorian", locale, sizeof locale, &error);
    Check(error);
    return known.cultures[tag] = Make(locale, std::string_view(normal, static_cast<size_t>(size)));
}

const Culture& Culture::Of(std::string_view name) {
    if (const auto* culture = Find(name)) return *culture;
    throw ArgumentException(String::Concat({"Culture name is not supported: ", name}));
}

const Culture& Culture::Device() {
    const auto find = [](const char* category) -> const Culture& {
        std::string locale = uloc_getDefault();
        // The first of these variables that isn't empty counts. ICU would stop at an empty variable, so this function
        // reads the variables itself.
        for (const char* name : {"LC_ALL", category, "LANG"})
            if (const char* chosen = std::getenv(name); chosen && *chosen) {
                locale = std::string_view(chosen).substr(0, std::string_view(chosen).find_first_of(".@"));
                break;
            }
        const bool isNoneSelected = locale.ends_with("_POSIX");  // ICU's default is "en_US_POSIX"
        const auto* found = isNoneSelected ? nullptr : Find(locale);
        return found ? *found : Invariant();
    };
    static const Culture& culture = [&]() -> const Culture& {
        const auto& texts = find("LC_MESSAGES");
        auto& device = *new Culture;
        device.Name = texts.Name;
        device.Language = texts.Language;
        device.Numbers = texts.Numbers;
        device.Dates = find("LC_TIME").Dates;  // the player can choose another region for dates than for texts
        return device;
    }();
    return culture;
}

}
