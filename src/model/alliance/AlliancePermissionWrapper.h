#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

enum class AllianceMemberRankId : int32_t;
enum class AlliancePermissionType : int32_t;

/// What members may do. A right that stands for several is there when any of them is.
class AlliancePermissionWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    /// Of the player, by his rank.
    bool HasPermission(AlliancePermissionType permission) const;
    /// The leader has every right. The configuration's rights count only where the alliance has set none of its own.
    bool HasPermission(AllianceMemberRankId rankId, AlliancePermissionType permission) const;
    /// Of a member, whatever the rank: those that were given to him alone. The leader needs none.
    bool HasPermission(int64_t userId, AlliancePermissionType permission) const;
    /// By member; may be absent.
    Dictionary<int64_t, int32_t> PermissionsByUserId() const;
};

class AlliancePermissionWrapper : public AlliancePermissionWrapperReadOnly {
public:
    using AlliancePermissionWrapperReadOnly::AlliancePermissionWrapperReadOnly;

    // An absent one changes nothing.
    void SetPermissions(const Dictionary<int32_t, int32_t>& byRank);
    void SetPermissionsByUserId(const Dictionary<int64_t, int32_t>& byUserId);
};

}
