#pragma once

#include "base/String.h"

namespace vantrel {

/// Finds swear words in texts that players enter. Check names and descriptions that other players can see before you
/// send them. Remove spaces at the end of a name first. Messages are sent as they are, and `Censor` changes them when
/// they are shown. Lengths are in UTF-16 code units. Names that are null or empty are never valid.
class ProfanityManager {
public:
    /// Replaces each character of a swear word by "*".
    static String Censor(const String& text);
    /// Returns true if the text contains no swear words.
    static bool Check(const String& text) { return Censor(text) == text; }

    static bool CheckUserName(const String& name);
    static bool CheckAllianceName(const String& name) { return CheckName(name, 3, 20); }
    static bool CheckAllianceCityName(const String& name) { return CheckName(name, 3, 20); }
    static bool CheckChatName(const String& name) { return CheckName(name, 1, 16); }
    static bool CheckAllianceShortName(const String& name);

private:
    static bool CheckName(const String& name, int32_t minLength, int32_t maxLength);
};

}
