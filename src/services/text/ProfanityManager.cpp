/*
 * Censors texts and decides which names players may enter. Longer names go through the word filter
 * of `StringResourcesManager`, so its lists must be loaded before the first check. The short names
 * of alliances are compared with the fixed list below instead.
 */
#include "services/text/ProfanityManager.h"

#include <algorithm>

#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "services/text/ProfanityFilter.h"
#include "services/text/StringResourcesManager.h"

namespace vantrel {

/// Short names that alliances can't have, in lower case. Other texts may contain them, because they occur in many
/// harmless words.
static constexpr std::string_view ForbiddenAllianceShortNames[] = {
    "eb",  "as",  "@s",  "xui", "xu1", "xuy", "hui", "hu1", "huy", "hyi", "hu9", "xu9", "hy9", "xy9", "xyi",
    "xy1", "hy1", "bla", "bl@", "b1a", "b1@", "eba", "eb@", "fuc", "ass", "@ss", "sex", "$ex", "dic", "dik",
    "d1c", "d1k", "pus", "wtf", "kut", "ruk", "bum", "cum", "fag", "gay", "gey", "g@y", "jap", "j@p", "wop",
    "w0p", "loh", "l0h", "l0x", "lox", "bl9", "b19", "jop", "j0p", "yeb", "a$$", "@$$"};

String ProfanityManager::Censor(const String& text) {
    return AppModel::StringResources().Profanity().Censor(text, '*');
}

bool ProfanityManager::CheckName(const String& name, int32_t minLength, int32_t maxLength) {
    // This must come first, because `name[0]` needs at least one character.
    if (String::IsNullOrEmpty(name) || name[0] == ' ') return false;
    // A character above U+FFFF, such as an emoji, counts as two.
    const int32_t length = Utf16::Length(name);
    return length >= minLength && length <= maxLength && Check(name);
}

bool ProfanityManager::CheckUserName(const String& name) {
    return CheckName(name, 3, 15) && !name.Contains("#") && !name.Contains("№");
}

// Only printable ASCII without spaces passes, so the size in bytes is the number of characters.
// Null counts as empty and fails at the size, before `ToLower` is called. "BUM" is refused,
// because it equals "bum" in lower case.
bool ProfanityManager::CheckAllianceShortName(const String& name) {
    const auto text = name.ViewOrEmpty();
    return (text.size() == 2 || text.size() == 3) &&
           std::ranges::all_of(text, [](char c) { return c >= '!' && c <= '~'; }) &&
           std::ranges::find(ForbiddenAllianceShortNames, name.ToLower().View()) ==
               std::end(ForbiddenAllianceShortNames);
}

}
