/*
 * Holds the alliance rules as one flat record of limits, prices and tables. Tables that depend on
 * a rank, statistics type or mission group are dictionaries with plain integer keys. Classes used
 * only through `Ref` are forward-declared, which keeps their headers out of this one.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class AllianceAchievementType;
class AllianceExtension;
class AllianceHelpRequestType;
class AllianceMissionGroupStaticData;
class AllianceTacticsStaticData;
class Resources;
/* The fixed underlying type makes the enum complete here, so `TowerMinRankVisibility` can be
   stored by value. It must match the type in the full definition. */
enum class AllianceMemberRankId : int32_t;

class StaticAllianceData : public Object {
    VANTREL_OBJECT(StaticAllianceData)
    int64_t AllianceCreationGoldMoneyPrice = 0;
    int64_t AllianceCreationAdvancedLogoPrice = 0;
    int32_t DefaultAllianceSize = 0;
    int32_t MaximumUserPendingRequestsNumber = 0;
    int32_t MaximumInvitationsNumber = 0;
    int32_t MaximumRequestsNumber = 0;
    int32_t GlobalStatusesLimit = 0;
    int32_t MinimumMemberLevel = 0;
    int32_t MinimumOwnerLevel = 0;
    int32_t DiplomacyInfoItemsLimit = 0;
    int32_t MobilizersNeededForUpgrade = 0;
    int32_t MaxMembersAddedByMobilizers = 0;
    int32_t FirstMobilizerUserLevel = 0;
    int32_t MobilizerLevelPeriod = 0;
    int32_t MobilizerCount = 0;
    int32_t LeaderMessagesDailyLimit = 0;
    int32_t DeputyMessagesDailyLimit = 0;
    /* A `List` can be null as well as empty, so test for both before using the elements. */
    List<Ref<const AllianceExtension>> AllianceExtensions;
    List<Ref<const AllianceAchievementType>> AchievementTypes;
    List<int32_t> DisabledAchievementTypes;
    int32_t MaximumTowerUpdatesBelow50Level = 0;
    int32_t MaximumTowerUpdatesAbove50Level = 0;
    int32_t TrialPeriodHours = 0;
    Ref<const Resources> RenamingPrice;
    /* The key is an `int32_t`, so a rank of type `AllianceMemberRankId` needs a cast before the
       lookup. */
    Dictionary<int32_t, int32_t> PermissionByRank;
    Ref<const AllianceTacticsStaticData> TacticsData;
    /* Unlike `PermissionByRank`, which has a single number for each rank, this holds a list of
       numbers for each rank. */
    Dictionary<int32_t, List<int32_t>> AvailablePermissionsByRank;
    Dictionary<int32_t, List<double>> MissionStepsByStatsType;
    Dictionary<int32_t, Ref<const AllianceMissionGroupStaticData>> MissionGroups;
    List<int32_t> MissionItemIdByStep;
    AllianceMemberRankId TowerMinRankVisibility{};
    int32_t AllianceHelpMaxResponsesPerUserPerDayCount = 0;
    int32_t AllianceHelpMaxAttackRequestsPerUserPerDayCount = 0;
    List<Ref<const AllianceHelpRequestType>> AllianceHelpRequestTypes;

    /* Returns null if no entry has this id. Whether the type is disabled must be checked
       separately. */
    Ref<const AllianceAchievementType> GetAchievementType(int32_t typeId) const;
};

}
