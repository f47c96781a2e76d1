#pragma once

#include <string_view>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class Culture;

/// The values are sent to the server, so they must not change.
VANTREL_ENUM(Language, int32_t,
    None = 0, English = 1, Russian = 2, German = 3, French = 4, Spanish = 5, Italian = 6, Portuguese = 7, Chinese = 8,
    Korean = 9, Japanese = 10, Chinese2 = 11, Japanese2 = 12, ChineseTw = 13)

/// The languages of the game. Each language has the name of a culture as its locale name, such as "de-DE". The game has
/// two translations into Japanese and three into Chinese. `Chinese2` and `Japanese2` need names of their own, so they
/// use "el-GR" (Greek) and "vi-VN" (Vietnamese). The game isn't translated into these two languages.
class LanguageHelper {
public:
    static constexpr std::string_view InvariantLocale = "en-US";

    /// Returns all languages, sorted by value.
    static List<Language> Languages();
    /// Returns the language's own name for itself, or null for `None`.
    static String LocalizedName(Language language);
    /// Returns `Chinese` for all versions of Chinese, and `Japanese` for both versions of Japanese. Returns other
    /// languages unchanged. Use this to check whether two players speak the same language.
    static Language Spoken(Language language);
    /// Returns the locale name of a language, such as "de-DE". Returns an empty text for `None` and null for unknown
    /// values.
    static String ToLocale(Language language);
    /// Returns the language with exactly this locale name, or `None`.
    static Language GetLanguage(std::string_view locale);

    /// Restricts the languages to those that this build supports. Before the first call, all are enabled.
    static void UpdateSupportedLanguages(const List<Language>& languages);
    static bool IsDisabled(Language language);
    static List<Language> GetEnabledLanguages();

    /// Returns the culture for a locale name. Only the first two letters matter: for "de-AT", returns "de-DE". Returns
    /// English if the game doesn't have this language or the language is disabled.
    static const Culture& GetCultureInfo(std::string_view localeName);

    // Information about the language in which the player sees the game.
    static bool UseLeftAlign();
    static String GetCurrentLocaleShortName();
};

}
