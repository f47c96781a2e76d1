/*
 * Registers the three statistics types and pairs each of their fields with a short key. The keys
 * are separate strings, so renaming a member doesn't change its key. The header only declares
 * `Troops` and `AllianceUserTroopsStats`, so their definitions are included here.
 */
#include "model/map/LocationStatsData.h"

#include "base/Register.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/army/Troops.h"

namespace vantrel {

// A key only has meaning within its own type: "a" is `ArtifactsIssued` in `LocationUserStats`, but
// `AntigenGained` in `LocationStatsData`.
VANTREL_TYPE(LocationLosses, Object,
    FIELD(Percents, "p"),
    FIELD(Troops, "l"))

VANTREL_TYPE(LocationUserStats, Object,
    FIELD(BattlesCount, "b"),
    FIELD(OccupationCount, "o"),
    FIELD(OccupationSuccessfulCount, "so"),
    FIELD(IntelligenceCount, "i"),
    FIELD(IntelligenceSuccessfulCount, "si"),
    FIELD(DefenceCount, "d"),
    FIELD(DefenceSuccessfulCount, "sd"),
    FIELD(AttackLosses, "ta"),
    FIELD(DefenceLosses, "tl"),
    FIELD(CollectionsCount, "c"),
    FIELD(CollectedResources, "r"),
    FIELD(ArtifactsIssued, "a"))

VANTREL_TYPE(LocationStatsData, Object,
    FIELD(BattlesCount, "b"),
    FIELD(UserStatsById, "s"),
    FIELD(AntigenGained, "a"),
    FIELD(AntigenSent, "t"),
    FIELD(AntigenReceived, "r"),
    FIELD(AntigenSpent, "x"),
    FIELD(AntigenReceivedPenalty, "p"),
    FIELD(TroopsMutated, "m"),
    FIELD(LossesFromTowerGuard, "l"),
    FIELD(UnitsStats, "u"),
    FIELD(UnitsStatsNextUpdate, "d"))

}
