/*
 * Answers whether a rank or a single member may do something, and stores new permissions in the
 * alliance's game data. Permissions are bit sums in two separate tables, one by rank and one by
 * user id. The leader passes before either table matters. The queries also work without an
 * alliance, but storing a table needs one.
 */
#include "model/alliance/AlliancePermissionWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

/// Returns true if the rank or member `key` has this permission. `permissionsByKey` contains the permissions of each
/// rank or member, as a sum of `AlliancePermissionType` flags.
template <class K>
static bool IsGranted(const Dictionary<K, int32_t>& permissionsByKey, K key, AlliancePermissionType permission) {
    // One common bit is enough: with the sum 20 (16 + 4), asking for 24 (16 + 8) leaves 16, which
    // is true. A null table grants nothing.
    return permissionsByKey && (permissionsByKey.GetValueOrDefault(key) & static_cast<int32_t>(permission));
}

bool AlliancePermissionWrapper::HasPermission(AlliancePermissionType permission) const {
    const auto rankId = Owner().Alliance().UserRankId();
    // This calls the overload for ranks, so permissions given to the player personally don't count
    // here. Without a rank, the result is false.
    return rankId && HasPermission(*rankId, permission);
}

bool AlliancePermissionWrapper::HasPermission(AllianceMemberRankId rankId, AlliancePermissionType permission) const {
    if (rankId == AllianceMemberRankId::Leader) return true;
    const auto data = Alliance() ? Alliance()->GameData->PermissionData : nullptr;
    // The alliance's table replaces the configured one as a whole. The two are not merged, so a
    // rank that is missing from the alliance's table doesn't fall back to the configuration.
    const auto& permissionsByRank =
        data && data->PermissionByRank ? data->PermissionByRank : StaticData::Current()->AllianceData->PermissionByRank;
    return IsGranted(permissionsByRank, static_cast<int32_t>(rankId), permission);
}

bool AlliancePermissionWrapper::HasPermission(int64_t userId, AlliancePermissionType permission) const {
    const auto member = Owner().Alliance().Membership().GetMember(userId);
    return (member && member->RankId == AllianceMemberRankId::Leader) ||
           IsGranted(PermissionsByUserId(), userId, permission);
}

Dictionary<int64_t, int32_t> AlliancePermissionWrapper::PermissionsByUserId() const {
    const auto data = Alliance() ? Alliance()->GameData->PermissionData : nullptr;
    return data ? data->PermissionsByUserId : nullptr;
}

// The alliance must not be null. `data` refers to the member itself, so a new object is stored in
// the alliance at once.
static AlliancePermissionData& GetOrAddPermissionData(const Ref<Alliance>& alliance) {
    auto& data = alliance->GameData->PermissionData;
    if (!data) data = New<AlliancePermissionData>();
    return *data;
}

// Replaces the whole table instead of merging it, so `byRank` must contain each rank that keeps
// permissions.
void AlliancePermissionWrapper::SetPermissions(const Dictionary<int32_t, int32_t>& byRank) {
    if (byRank) GetOrAddPermissionData(Alliance()).PermissionByRank = byRank;
}

// If this creates the permission data, PermissionByRank stays null there and the configured ranks
// still apply.
void AlliancePermissionWrapper::SetPermissionsByUserId(const Dictionary<int64_t, int32_t>& byUserId) {
    if (byUserId) GetOrAddPermissionData(Alliance()).PermissionsByUserId = byUserId;
}

}
