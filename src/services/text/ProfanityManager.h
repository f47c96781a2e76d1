#pragma once

#include "base/String.h"

namespace vantrel {

/// What players may write. Lengths count UTF-16 units; no name may be absent or empty.
class ProfanityManager {
public:
    /// With "*" for each character of a forbidden word.
    static String Censor(const String& text);
    /// Whether there is no forbidden word.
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
