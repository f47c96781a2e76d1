#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserContactData;
class UserEditGuard;

/// The reason why the player has marked another player or a location as a favourite. `Removed` removes the favourite
/// from the list.
VANTREL_ENUM(FavoriteUserTypeId, int32_t, Removed = -1, None = 0, Robbery = 1, Occupation = 2, Intelligence = 3,
             Clan = 4, Help = 5, Revenge = 6, Cooperation = 7, Info = 8, Attack = 9)

class KnownUser : public Object {
    VANTREL_OBJECT(KnownUser)
    int64_t UserId = 0;
    std::optional<DateTime> EditTime;
};

class FavoriteUser : public Object {
    VANTREL_OBJECT(FavoriteUser)
    int64_t UserId = 0;
    FavoriteUserTypeId TypeId{};
    String Comment;
    std::optional<DateTime> AddDate;  // set by the server
};

class FavoriteLocation : public Object {
    VANTREL_OBJECT(FavoriteLocation)
    int64_t Id = 0;
    FavoriteUserTypeId TypeId{};
    String Comment;
    std::optional<DateTime> AddDate;  // set by the server
};

/// The player's friends, mates, enemies and favourites. The lists of mates and enemies begin with the player who was
/// added last.
class KnownUsersData : public Object {
    VANTREL_OBJECT(KnownUsersData)
    List<int64_t> FriendUserIds;     // friends from the social network who also play
    List<int64_t> MateUserIds;       // players that have received troops or goods from the player
    List<int64_t> ClanEnemyUserIds;  // players that the player has attacked, even if they are mates now
    List<Ref<FavoriteUser>> FavoriteUsers;
    int32_t ExtraFavoriteUsersCount = 0;  // places for favourites that the player has bought
    List<Ref<KnownUser>> EnemyUserData;        // players that the player has attacked and not helped since
    List<Ref<KnownUser>> IncomeEnemyUserData;  // players who have attacked the player
    List<Ref<FavoriteLocation>> KnownLocations;
    Ref<UserContactData> ContactData;

    void Update(UserEditGuard& user, const Ref<KnownUsersData>& other);
};

}
