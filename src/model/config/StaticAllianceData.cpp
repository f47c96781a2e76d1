/*
 * Registers the alliance configuration: creation prices, membership limits, permissions, missions
 * and help requests. Apart from this table, the code has one function, which finds an achievement
 * type by its numeric id. It reads the registered list directly, so it needs no cache to be built
 * first.
 */
#include "model/config/StaticAllianceData.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTypes.h"
#include "model/player/Resources.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {

// All these keys share one namespace, and several differ by a single letter: "mc" is
// `MobilizersNeededForUpgrade` and "mco" is `MobilizerCount`, while "rp" is `PermissionByRank` and
// "rpc" is `AvailablePermissionsByRank`. Check the whole table before adding a key, and keep
// existing ones in step with the data.
VANTREL_TYPE(StaticAllianceData, Object,
    FIELD(AllianceCreationGoldMoneyPrice, "p"),
    FIELD(AllianceCreationAdvancedLogoPrice, "a"),
    FIELD(DefaultAllianceSize, "c"),
    FIELD(MaximumUserPendingRequestsNumber, "m"),
    FIELD(MaximumInvitationsNumber, "i"),
    FIELD(MaximumRequestsNumber, "q"),
    FIELD(GlobalStatusesLimit, "g"),
    FIELD(MinimumMemberLevel, "l"),
    FIELD(MinimumOwnerLevel, "x"),
    FIELD(DiplomacyInfoItemsLimit, "y"),
    FIELD(MobilizersNeededForUpgrade, "mc"),
    FIELD(MaxMembersAddedByMobilizers, "mm"),
    FIELD(FirstMobilizerUserLevel, "ml"),
    FIELD(MobilizerLevelPeriod, "mlp"),
    FIELD(MobilizerCount, "mco"),
    FIELD(LeaderMessagesDailyLimit, "ll"),
    FIELD(DeputyMessagesDailyLimit, "dl"),
    FIELD(AllianceExtensions, "e"),
    FIELD(AchievementTypes, "t"),
    FIELD(DisabledAchievementTypes, "da"),
    FIELD(MaximumTowerUpdatesBelow50Level, "ub"),
    FIELD(MaximumTowerUpdatesAbove50Level, "ua"),
    FIELD(TrialPeriodHours, "d"),
    FIELD(RenamingPrice, "r"),
    FIELD(PermissionByRank, "rp"),
    FIELD(TacticsData, "ae"),
    FIELD(AvailablePermissionsByRank, "rpc"),
    FIELD(MissionStepsByStatsType, "sbt"),
    FIELD(MissionGroups, "msbg"),
    FIELD(MissionItemIdByStep, "bbs"),
    FIELD(TowerMinRankVisibility, "tmr"),
    FIELD(AllianceHelpMaxResponsesPerUserPerDayCount, "ahr"),
    FIELD(AllianceHelpMaxAttackRequestsPerUserPerDayCount, "ahq"),
    FIELD(AllianceHelpRequestTypes, "aht"))

Ref<const AllianceAchievementType> StaticAllianceData::GetAchievementType(int32_t typeId) const {
    // Compares ids as integers because the caller passes a plain number. The search doesn't look
    // at `DisabledAchievementTypes`, so a disabled type is found like any other. Each call walks
    // the list, and each entry must be non-null because the predicate dereferences it.
    return AchievementTypes.SingleOrDefault(
        [typeId](const auto& type) { return static_cast<int32_t>(type->TypeId) == typeId; });
}

}
