#pragma once

#include "base/String.h"

namespace vantrel {

class UserNote;
enum class FavoriteUserTypeId : int32_t;

/// Finds the names of portrait pictures.
class AvatarHelper {
public:
    static constexpr const char* UnknownId = "unknown";
    // Portraits of the game's own characters.
    static constexpr const char* VozivudId = "edifier";
    static constexpr const char* VirizidId = "enemy";
    static constexpr const char* DefaultAvatar = "0";

    static String GetAvatarString(const UserNote& note);
    /// The player can mark another player as a favourite and choose a reason, for example `Robbery` or `Revenge`.
    /// Returns the index of the icon for this reason. Returns -1 for reasons without an icon, because the screens don't
    /// show such marks.
    static int32_t GetFavoriteUserIconTypeId(FavoriteUserTypeId type);
};

}
