#pragma once

#include "base/String.h"

namespace vantrel {

class UserNote;
enum class FavoriteUserTypeId : int32_t;

/// The names of players' portraits.
class AvatarHelper {
public:
    static constexpr const char* UnknownId = "unknown";
    // The game's two characters.
    static constexpr const char* VozivudId = "edifier";
    static constexpr const char* VirizidId = "enemy";
    static constexpr const char* DefaultAvatar = "0";

    static String GetAvatarString(const UserNote& note);
    /// -1 for a reason that has none.
    static int32_t GetFavoriteUserIconTypeId(FavoriteUserTypeId type);
};

}
