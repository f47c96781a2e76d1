#pragma once

#include "base/String.h"

namespace vantrel {

/// Cleans texts that other players have written, so that the screens stay fast and readable. Use it for texts that
/// arrive from the server. `ProfanityManager` checks texts that the current player enters. Lengths are in UTF-16 code
/// units.
class PlayerTexts {
public:
    /// Prepares a chat message or a letter. Cuts it after `maxLength` characters and replaces swear words. Allows one
    /// line break for each 50 characters of `maxLength`, and replaces the others by spaces. So line breaks can't make
    /// the text much higher than letters can. Returns null if the text is null.
    static String CleanMessage(const String& text, int32_t maxLength);
    /// Prepares the name of a player, an alliance or a city. Replaces line breaks by spaces and cuts the name after 28
    /// characters. Returns "???" if no character is visible, and null if the name is null.
    static String CleanName(const String& name);
};

}
