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

/// Players and places that the player has dealt with. Lists that the server didn't send are absent.
class KnownUserWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnContactsChanged{"KnownUsers.OnContactsChanged"};
    const UserEvent<> OnFavoriteUsersChanged{"KnownUsers.OnFavoriteUsersChanged"};

    const List<Ref<FavoriteUser>>& FavouriteUsers() const;
    const List<Ref<FavoriteLocation>>& FavouriteLocations() const;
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
    /// Also true for one who is a favourite already.
    bool CanAddFavoriteUser(int64_t userId) const;
    Ref<FavoriteUser> GetFavoriteUser(int64_t userId) const;
    Ref<FavoriteLocation> GetFavoriteLocation(int64_t locationId) const;
    List<int64_t> GetFavouriteLocationIds() const;

    // All that the player's state refers to, and of whom there should be notes.
    List<int64_t> GetKnownUserIds() const;
    List<int64_t> GetKnownAllianceIds() const;
    List<int64_t> GetKnownLocationIds() const;

protected:
    KnownUsersData& Data() const;

private:
    List<Ref<Message>> Messages() const;
};

class KnownUserWrapper : public KnownUserWrapperReadOnly {
public:
    using KnownUserWrapperReadOnly::KnownUserWrapperReadOnly;

    /// Whoever the unit goes to becomes a mate or an enemy.
    void UpdateOnUnitSent(const Unit& unit);
    // The newest first, in lists of limited length. Nobody is a mate and an enemy at once.
    void AddMate(int64_t userId);
    void AddEnemy(int64_t userId);
    void AddClanEnemy(int64_t userId);
    /// Neither mate nor enemy any more.
    void RemoveUser(int64_t userId);
    void RemoveClanEnemy(int64_t userId);
    void SetFriendUserIds(const List<int64_t>& userIds);
    void SetExtraFavoriteUsersCount(int32_t count);

    /// Adds, changes or, by the type `Removed`, removes a favourite. The server learns of it with the next request.
    void MarkFavoriteUser(int64_t userId, FavoriteUserTypeId typeId, const String& comment);
    void MarkFavoriteLocation(int64_t locationId, FavoriteUserTypeId typeId, const String& comment);

    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that the server has sent. Absent when there is nothing.
    List<Ref<FavoriteUser>> GetChangedFavoriteUsers();
    List<Ref<FavoriteLocation>> GetChangedFavoriteLocations();
    void UndoPurgeModifiedUsers(const List<Ref<FavoriteUser>>& favorites);
    void UndoPurgeModifiedLocations(const List<Ref<FavoriteLocation>>& favorites);
    void ApplyFavoriteUsers();
    void ApplyFavoriteLocation();

private:
    void InitIfNeed();

    List<Ref<FavoriteUser>> _changedFavoriteUsers = List<Ref<FavoriteUser>>::New();
    List<Ref<FavoriteLocation>> _changedFavoriteLocations = List<Ref<FavoriteLocation>>::New();
};

}
