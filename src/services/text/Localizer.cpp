/*
 * Keeps the current language's texts in one shared reference and formats server times for the
 * player. `LocalizerWrapper::Install` fills a new localizer before it passes it to `Init`, so a
 * reader gets either the old language or the complete new one. The time functions don't use this
 * reference, but take the language and culture from `AppModel`.
 */
#include "services/text/Localizer.h"

#include "base/AtomicRef.h"
#include "core/AppModel.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

namespace {

AtomicRef<ILocalizer>& Installed() {
    // Never deleted, so code that still runs while the program exits can use it.
    static auto& installed = *new AtomicRef<ILocalizer>();
    return installed;
}

}

String LocalizationPolicyThrowException::OnKeyNotFoundHandler(const String& key) { throw LocalizationKeyNotFound(key); }

LocalizationKeyNotFound::LocalizationKeyNotFound(String key)
    : InvalidOperationException(Format("Localization key \"{0}\" not found.", key)), _key(std::move(key)) {}

Ref<ILocalizer> Localizer::Instance() { return Installed().Load(); }

void Localizer::Init(Ref<ILocalizer> implementation) { Installed().Store(std::move(implementation)); }

String Localizer::SafeLocalize(const String& key) {
    // Load the reference once, so that the check and the call use the same object even if `Init`
    // replaces it in between.
    const auto localizer = Instance();
    return localizer ? localizer->Localize(key) : key;
}

/// Returns the culture for date and time formats. The player chooses only a language, but the device also has a
/// country. So if both languages are equal, the device's formats are used. For example, a British device shows British
/// dates.
static const Culture& DateCulture() {
    const auto& chosen = AppModel::GetCurrentCulture();
    return Culture::Device().Language == chosen.Language ? Culture::Device() : chosen;
}

static String TimePattern(bool addSeconds) {
    // Chinese has a fixed 24-hour pattern, whatever `DateCulture` prefers.
    if (AppModel::GetCurrentLanguage() == Language::Chinese) return addSeconds ? "HH:mm:ss" : "HH:mm";
    const auto& dates = DateCulture().Dates;
    return addSeconds ? dates.LongTime : dates.ShortTime;
}

static String Framed(const String& text, const String& format) {
    return String::IsNullOrEmpty(format) ? text : Format(format, text);
}

// If `pattern` is given, `addSeconds` has no effect.
String Localizer::GetLocalTimeString(DateTime time, bool addSeconds, const String& pattern) {
    return ToString(time.ToLocalTime(), pattern.IsNull() ? TimePattern(addSeconds) : pattern, DateCulture());
}

String Localizer::GetLocalDateString(DateTime time, const String& format) {
    return Framed(ToString(time.ToLocalTime(), "d", DateCulture()), format);
}

// Frames the two parts separately. With the `timeFormat` "({0})", the time "12:30" becomes
// "(12:30)", and the date and separator stay as they are.
String Localizer::GetLocalDateTimeString(DateTime time, bool addSeconds, std::string_view separator,
                                         const String& timeFormat, const String& dateFormat) {
    return String::Concat({GetLocalDateString(time, dateFormat), separator,
                           Framed(GetLocalTimeString(time, addSeconds), timeFormat)});
}

bool Localizer::HasLocale(std::string_view locale) {
    const auto localizer = Instance();
    return localizer && localizer->Locale() == locale;
}

}
