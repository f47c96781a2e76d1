/*
 * Translates a player's note into a portrait name and a favourite type into an icon index, without
 * keeping any state.
 */
#include "screens/controls/AvatarHelper.h"

#include "model/map/UserNote.h"
#include "model/messages/KnownUsersData.h"

namespace vantrel {

String AvatarHelper::GetAvatarString(const UserNote& note) {
    // The game's own characters are recognized by a fixed text in `PhotoUrl`. This is checked
    // first, so it wins over `SectorAvatar`.
    if (note.PhotoUrl == "[vozivud]") return VozivudId;
    if (note.PhotoUrl == "[virizid]") return VirizidId;
    return note.SectorAvatar.IsNull() ? String(DefaultAvatar) : note.SectorAvatar;
}

int32_t AvatarHelper::GetFavoriteUserIconTypeId(FavoriteUserTypeId type) {
    switch (type) {
    case FavoriteUserTypeId::Robbery: return 0;
    case FavoriteUserTypeId::Cooperation: return 1;
    case FavoriteUserTypeId::Intelligence: return 2;
    case FavoriteUserTypeId::Revenge: return 3;
    case FavoriteUserTypeId::Info: return 4;
    default: return -1;
    }
}

}
