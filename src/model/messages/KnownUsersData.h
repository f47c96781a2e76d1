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

/// `Removed` marks one that is being taken off the list.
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

/// Players and places that the player has dealt with. Lists of ids have the newest first.
class KnownUsersData : public Object {
    VANTREL_OBJECT(KnownUsersData)
    List<int64_t> FriendUserIds;     // who play, of the social network
    List<int64_t> MateUserIds;       // reinforced, or traded with
    List<int64_t> ClanEnemyUserIds;  // attacked
    List<Ref<FavoriteUser>> FavoriteUsers;
    int32_t ExtraFavoriteUsersCount = 0;  // places bought
    List<Ref<KnownUser>> EnemyUserData;        // attacked
    List<Ref<KnownUser>> IncomeEnemyUserData;  // who attacked the player
    List<Ref<FavoriteLocation>> KnownLocations;
    Ref<UserContactData> ContactData;

    void Update(UserEditGuard& user, const Ref<KnownUsersData>& other);
};

}
