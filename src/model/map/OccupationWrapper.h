#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class UserEditGuard;
class UserOccupationInfo;

/// The players whose bases are occupied by the player's troops, and the resources that can be collected from them.
class OccupationWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"OccupationWrapper.OnChanged"};
    const UserEvent<Ref<UserOccupationInfo>> OnUserOccupationStateChanged{
        "OccupationWrapper.OnUserOccupationStateChanged"};

    bool HasData() const;
    /// Returns an entry for each player whose base this player occupies, or an empty list if there are none.
    List<Ref<UserOccupationInfo>> UserOccupationInfos() const;
    bool IsOccupiedUsersLimitReached() const;
    /// Returns the occupation of this user's base, or null if the player doesn't occupy it.
    Ref<UserOccupationInfo> GetUserOccupationInfoById(int64_t userId) const;
    /// Returns who occupies the player's own base, or null if nobody does.
    Ref<UserOccupationInfo> GetOwnOccupationInfo() const;
    bool IsUserOccupied() const { return GetOwnOccupationInfo() != nullptr; }

    // The next three functions calculate what the player gets from an occupied base. They return 0 until the data about
    // the owner of this base is loaded.

    /// Returns how much the player collects per hour from this user's occupied base.
    double GetProductionPerHour(int64_t userId) const;
    /// Returns the largest amount that can wait for collection in this user's occupied base. The base stops producing
    /// for the player when this amount is reached.
    double GetMaxCollectionCount(int64_t userId) const;
    /// Like GetProductionPerHour(), but doesn't use the server's `CollectionFactor`. Instead, calculates this factor
    /// from the time when the user last played, see `OccupiedUserNoteManager::GetCollectingFactor`.
    double GetRobberyValue(int64_t userId) const;

    /// Returns true if enough time has passed since the last collection.
    static bool CanCollect(const UserOccupationInfo& info);
    /// Returns the resources that the player would collect now.
    Ref<Resources> GetCollectable(const UserOccupationInfo& info) const;

    /// Adds an occupied player, or updates the data if the player is already in the list.
    void AddOccupiedUser(UserEditGuard& user, const Ref<UserOccupationInfo>& info);
    void RemoveOccupiedUserById(int64_t userId);
    /// Requests the missing data about the owners of occupied bases from the server. Call this after each change of the
    /// list of occupied bases.
    void LoadNotes();
    /// Updates how much the player can collect from each occupied base.
    void RefreshCollected();
};

}
