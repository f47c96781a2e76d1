#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

enum class AllianceMemberRankId : int32_t;
enum class AlliancePermissionType : int32_t;

/// The permissions of the alliance's members. If `permission` contains several flags, HasPermission() returns true if
/// at least one of them is granted.
class AlliancePermissionWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    /// Returns true if the player's rank has this permission.
    bool HasPermission(AlliancePermissionType permission) const;
    /// Returns true if members of this rank have the permission. The leader has all permissions. If the alliance hasn't
    /// chosen permissions, the defaults from the configuration apply.
    bool HasPermission(AllianceMemberRankId rankId, AlliancePermissionType permission) const;
    /// Returns true if this permission was given to the member personally, independently of the member's rank. The
    /// leader has all permissions.
    bool HasPermission(int64_t userId, AlliancePermissionType permission) const;
    /// Returns the additional permissions of single members, by user id. May be null.
    Dictionary<int64_t, int32_t> PermissionsByUserId() const;

    // The following functions do nothing if the argument is null.
    void SetPermissions(const Dictionary<int32_t, int32_t>& byRank);
    void SetPermissionsByUserId(const Dictionary<int64_t, int32_t>& byUserId);
};

}
