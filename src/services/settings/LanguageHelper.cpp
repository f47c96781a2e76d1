/*
 * Translates between languages, locales and display names with one table, and remembers in a bit
 * mask which languages are enabled. UpdateSupportedLanguages() replaces the mask, and IsDisabled()
 * reads it for the list of enabled languages and the choice of a culture. The AppModel functions
 * at the end find the current culture and look up its language in the same table.
 */
#include "services/settings/LanguageHelper.h"

#include <atomic>

#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"

namespace vantrel {

namespace {

struct Entry {
    const char* Locale;
    Language Number;
    const char* Name;
};
// The order matters, because GetCultureInfo() takes the first enabled match: zh-CN comes before
// zh-TW. The locales el-GR and vi-VN stand here for second variants of Chinese and Japanese, which
// Spoken() maps back.
constexpr Entry Table[] = {
    {"en-US", Language::English, "English"},
    {"ru-RU", Language::Russian, "Русский"},
    {"de-DE", Language::German, "Deutsch"},
    {"fr-FR", Language::French, "Français"},
    {"es-ES", Language::Spanish, "Español"},
    {"it-IT", Language::Italian, "Italiano"},
    {"pt-PT", Language::Portuguese, "Português"},
    {"zh-CN", Language::Chinese, "中文"},
    {"ko-KR", Language::Korean, "한국어"},
    {"ja-JP", Language::Japanese, "日本語"},
    {"el-GR", Language::Chinese2, "漢語"},
    {"vi-VN", Language::Japanese2, "Japanese"},
    {"zh-TW", Language::ChineseTw, "中文"},
};

const Entry* Find(Language language) {
    for (const Entry& entry : Table)
        if (entry.Number == language) return &entry;
    return nullptr;
}

// The mask keeps the shift below 32, since a larger one is undefined for this type. The language
// with number 3 gets the bit 8. Numbers that differ by 32 would share a bit, so they must stay
// below 32.
constexpr uint32_t BitOf(Language language) { return 1u << (static_cast<uint32_t>(language) & 31); }

/// One bit for each supported language. All bits are set until UpdateSupportedLanguages() is called.
std::atomic<uint32_t> Supported = ~0u;

}

List<Language> LanguageHelper::Languages() {
    auto languages = List<Language>::New();
    for (const Entry& entry : Table) languages.Add(entry.Number);
    return languages;
}

String LanguageHelper::LocalizedName(Language language) {
    const Entry* entry = Find(language);
    return entry ? entry->Name : nullptr;
}

Language LanguageHelper::Spoken(Language language) {
    using enum Language;
    return language == Chinese2 || language == ChineseTw ? Chinese : language == Japanese2 ? Japanese : language;
}

String LanguageHelper::ToLocale(Language language) {
    // None gives an empty text, but a language that isn't in the table gives null.
    if (language == Language::None) return "";
    const Entry* entry = Find(language);
    return entry ? entry->Locale : nullptr;
}

// Needs the exact locale, including its case: "de-DE" gives German, but "de" and "de-de" give
// None.
Language LanguageHelper::GetLanguage(std::string_view locale) {
    for (const Entry& entry : Table)
        if (entry.Locale == locale) return entry.Number;
    return Language::None;
}

void LanguageHelper::UpdateSupportedLanguages(const List<Language>& languages) {
    uint32_t supported = 0;
    for (const Language language : languages) supported |= BitOf(language);
    // The mask is complete before it is stored at once, so other threads see either the old or the
    // new set. An empty list disables all languages.
    Supported.store(supported, std::memory_order_relaxed);
}

bool LanguageHelper::IsDisabled(Language language) {
    return !(Supported.load(std::memory_order_relaxed) & BitOf(language));
}

List<Language> LanguageHelper::GetEnabledLanguages() {
    return Languages().Where([](Language language) { return !IsDisabled(language); });
}

const Culture& LanguageHelper::GetCultureInfo(std::string_view localeName) {
    // Only the first two letters count. "de-AT" becomes "de" and finds de-DE, if German is
    // enabled. Shorter names and languages without an enabled entry get the invariant locale.
    if (localeName.size() >= 2) {
        const String language = String(localeName.substr(0, 2)).ToLower();
        for (const Entry& entry : Table)
            if (std::string_view(entry.Locale).starts_with(language.View()) && !IsDisabled(entry.Number))
                return Culture::Of(entry.Locale);
    }
    return Culture::Of(InvariantLocale);  // English
}

bool LanguageHelper::UseLeftAlign() { return AppModel::GetCurrentLanguage() == Language::Chinese; }
String LanguageHelper::GetCurrentLocaleShortName() { return AppModel::GetCurrentCulture().Language; }

const Culture& AppModel::GetCurrentCulture() {
    // Until there is a localizer, the culture of the device applies.
    const auto localizer = Localizer::Instance();
    return localizer ? localizer->CurrentCulture() : Settings().GetDeviceCulture();
}

// Gives None if the name of the culture isn't a locale in the table.
Language AppModel::GetCurrentLanguage() { return LanguageHelper::GetLanguage(GetCurrentCulture().Name); }

}
