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
    /// The player can mark other players as favourites, for example as a target for robberies. Returns the index of the
    /// icon for this type of favourite, or -1 if the type has no icon.
    static int32_t GetFavoriteUserIconTypeId(FavoriteUserTypeId type);
};

}
