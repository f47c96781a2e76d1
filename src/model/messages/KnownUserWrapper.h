#pragma once

#include <cstdint>

#include "base/HashSet.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class FavoriteLocation;
class FavoriteUser;
class KnownUser;
class KnownUsersData;
class Message;
class Unit;
enum class FavoriteUserTypeId : int32_t;

/// The player's lists of friends, mates, enemies and favourites. Friends come from the social network. Mates are
/// players whom the player has helped, and enemies are players whom the player has attacked. A list is null if the
/// server hasn't sent it.
class KnownUserWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnContactsChanged{"KnownUsers.OnContactsChanged"};
    const UserEvent<> OnFavoriteUsersChanged{"KnownUsers.OnFavoriteUsersChanged"};

    const List<Ref<FavoriteUser>>& FavoriteUsers() const;
    const List<Ref<FavoriteLocation>>& FavoriteLocations() const;
    const List<int64_t>& FriendUserIds() const;
    const List<int64_t>& MateUserIds() const;
    const List<int64_t>& ClanEnemyUserIds() const;
    const List<Ref<KnownUser>>& EnemyUserData() const;

    bool IsFriend(int64_t userId) const;
    bool IsMate(int64_t userId) const;
    bool IsClanEnemy(int64_t userId) const;
    bool IsEnemy(int64_t userId) const;
    bool IsIncomingEnemy(int64_t userId) const;
    bool IsKnownLocation(int64_t locationId) const { return static_cast<bool>(GetFavoriteLocation(locationId)); }

    int32_t ExtraFavoriteUsersCount() const;
    int32_t FavoriteUsersCurrentLimit() const;
    /// Returns true if the user is already a favourite, or if the list of favourites has room for one more. An existing
    /// favourite can be changed even if the list is full.
    bool CanAddFavoriteUser(int64_t userId) const;
    Ref<FavoriteUser> GetFavoriteUser(int64_t userId) const;
    Ref<FavoriteLocation> GetFavoriteLocation(int64_t locationId) const;
    List<int64_t> GetFavoriteLocationIds() const;

    // Return the ids of all other players, alliances or locations that the player's state mentions. Screens show their
    // names, so the client must load their public data.
    List<int64_t> GetKnownUserIds() const;
    List<int64_t> GetKnownAllianceIds() const;
    List<int64_t> GetKnownLocationIds() const;

    /// Call this after the player has sent a unit to another player. The other player becomes a mate if the unit brings
    /// help, or an enemy if it attacks.
    void UpdateOnUnitSent(const Unit& unit);
    // AddMate(), AddEnemy() and AddClanEnemy() add the user to the front of a list and remove the oldest entry if the
    // list is full. A user can't be a mate and an enemy at the same time.
    void AddMate(int64_t userId);
    void AddEnemy(int64_t userId);
    void AddClanEnemy(int64_t userId);
    /// Removes the user from the mates and the enemies, but not from `ClanEnemyUserIds`.
    void RemoveUser(int64_t userId);
    void RemoveClanEnemy(int64_t userId);
    void SetFriendUserIds(const List<int64_t>& userIds);
    void SetExtraFavoriteUsersCount(int32_t count);

    /// Adds or changes a favourite. The type `Removed` removes the favourite. The next request sends the change to the
    /// server.
    void MarkFavoriteUser(int64_t userId, FavoriteUserTypeId typeId, const String& comment);
    void MarkFavoriteLocation(int64_t locationId, FavoriteUserTypeId typeId, const String& comment);

    // Favourites that the player has changed wait in a queue. The next request sends them to the server.
    /// Remove and return the changes in the queue. Return null if there are none.
    List<Ref<FavoriteUser>> GetChangedFavoriteUsers();
    List<Ref<FavoriteLocation>> GetChangedFavoriteLocations();
    /// Put changes back into the queue after their request has failed.
    void UndoPurgeModifiedUsers(const List<Ref<FavoriteUser>>& favorites);
    void UndoPurgeModifiedLocations(const List<Ref<FavoriteLocation>>& favorites);
    /// Call these functions after a new state from the server has replaced the favourites. They apply the changes in
    /// the queue to the new favourites.
    void ApplyFavoriteUsers();
    void ApplyFavoriteLocation();

private:
    KnownUsersData& Data() const;
    List<Ref<Message>> Messages() const;
    void InitIfNeed();

    List<Ref<FavoriteUser>> _changedFavoriteUsers = List<Ref<FavoriteUser>>::New();
    List<Ref<FavoriteLocation>> _changedFavoriteLocations = List<Ref<FavoriteLocation>>::New();
};

}
