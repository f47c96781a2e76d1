#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class UserEditGuard;
class UserOccupationInfo;

/// Players whose sectors the player's troops occupy, and what he collects from them.
class OccupationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"OccupationWrapper.OnChanged"};
    const UserEvent<Ref<UserOccupationInfo>> OnUserOccupationStateChanged{
        "OccupationWrapper.OnUserOccupationStateChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<UserOccupationInfo>> UserOccupationInfos() const;
    bool IsOccupiedUsersLimitReached() const;
    /// Null when the player doesn't occupy him.
    Ref<UserOccupationInfo> GetUserOccupationInfoById(int64_t userId) const;
    /// The player's own sector is occupied: null when it isn't.
    Ref<UserOccupationInfo> GetOwnOccupationInfo() const;
    bool IsUserOccupied() const { return GetOwnOccupationInfo() != nullptr; }

    // 0 as long as nothing is known of the occupied player.
    double GetProductionPerHour(int64_t userId) const;
    double GetMaxCollectionCount(int64_t userId) const;
    double GetRobberyValue(int64_t userId) const;

    /// Long enough after the last time.
    static bool CanCollect(const UserOccupationInfo& info);
    /// What that would give now.
    Ref<Resources> GetCollectable(const UserOccupationInfo& info) const;
};

class OccupationWrapper : public OccupationWrapperReadOnly {
public:
    using OccupationWrapperReadOnly::OccupationWrapperReadOnly;

    /// Or updates what is known of him.
    void AddOccupiedUser(UserEditGuard& user, const Ref<UserOccupationInfo>& info);
    void RemoveOccupiedUserById(int64_t userId);
    /// After every change of who is occupied: asks the server for those of whom nothing is known yet.
    void LoadNotes() const;
    /// Brings up to date what can be collected.
    void RefreshCollected();
};

}
