#pragma once

#include <string_view>

#include "base/Enum.h"
#include "base/List.h"

namespace vantrel {

class Culture;

/// The numbers travel.
VANTREL_ENUM(Language, int32_t,
    None = 0, English = 1, Russian = 2, German = 3, French = 4, Spanish = 5, Italian = 6, Portuguese = 7, Chinese = 8,
    Korean = 9, Japanese = 10, Chinese2 = 11, Japanese2 = 12, ChineseTw = 13)

/// The languages that the game can be played in. Their locale names are those of cultures, as "de-DE"; the second
/// Chinese and Japanese go by the names "el-GR" and "vi-VN", which they have no other use for.
class LanguageHelper {
public:
    static constexpr std::string_view InvariantLocale = "en-US";

    /// All of them, by their numbers.
    static List<Language> Languages();
    /// What a language calls itself; absent for `None`.
    static String LocalizedName(Language language);
    /// What is spoken there: the several kinds of Chinese and Japanese are one.
    static Language Spoken(Language language);
    /// "" for `None`, absent for numbers that aren't known.
    static String ToLocale(Language language);
    /// By the exact locale name; `None` for others.
    static Language GetLanguage(std::string_view locale);

    /// Limits the languages to those that this build has; until then there are all.
    static void UpdateSupportedLanguages(const List<Language>& languages);
    static bool IsDisabled(Language language);
    static List<Language> GetEnabledLanguages();

    /// That of the first enabled language which begins with the same two letters, whatever follows them; English when
    /// there is none.
    static const Culture& GetCultureInfo(std::string_view localeName);

    // Of the current language.
    static bool UseLeftAling();
    static String GetCurrentLocaleShortName();
};

}
