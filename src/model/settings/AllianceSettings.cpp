/*
 * Maps the short JSON keys sent by the server to the fields of four alliance settings types, and
 * works out how much of each resource members can request from each other. The JSON types are
 * filled through their registered fields, while AllianceHelpSettings reads its entries straight
 * from the sign-in parameters.
 */
#include "model/settings/AllianceSettings.h"

#include <limits>

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/player/Resources.h"

namespace vantrel {

// Keys are unique only within a type. For example, "d" is a number of hours in three of these
// types but a number of days in AllianceActivitySettings, and "e" is Enabled in two types but a
// tower factor here.
VANTREL_TYPE(AllianceEventSettings, Object,
    FIELD(EnemyRaidFactor, "r"),
    FIELD(EnemyOccupationFactor, "o"),
    FIELD(RaidedResourcesFactor, "c"),
    FIELD(UnitsDestroyedFactor, "u"),
    FIELD(OffenceDestroyedFactor, "uo"),
    FIELD(DefenceDestroyedFactor, "ud"),
    FIELD(ReconUnitsDestroyedFactor, "ur"),
    FIELD(TowersDestroyedFactor, "e"),
    FIELD(TowersDestroyedLevel1Factor, "e1"),
    FIELD(TowersDestroyedLevel2Factor, "e2"),
    FIELD(TowersDestroyedLevel3Factor, "e3"),
    FIELD(TowersDestroyedLevel4Factor, "e4"),
    FIELD(TowersDestroyedLevel5Factor, "e5"),
    FIELD(ResourcesMinesCollectedFactor, "n"),
    FIELD(BiochipsMinesCollectedFactor, "b"),
    FIELD(GoldMoneyMinesCollectedFactor, "g"),
    FIELD(ResourcesDynamicMinesCollectedFactor, "nd"),
    FIELD(BiochipsDynamicMinesCollectedFactor, "bd"),
    FIELD(GoldMoneyDynamicMinesCollectedFactor, "gd"),
    FIELD(DailyMaximumRaidedResourcesScores, "w"),
    FIELD(DailyMaximumMinedResourcesScores, "m"),
    FIELD(DailyMaximumDynamicMinedResourcesScores, "md"),
    FIELD(ChallengeDurationHours, "d"))

VANTREL_TYPE(AllianceActivitySettings, Object,
    FIELD(Enabled, "a"),
    FIELD(RemoveInactiveAllianceEnabled, "s"),
    FIELD(DemotionInactiveLeaderEnabled, "u"),
    FIELD(AllianceShutdownDaysDelay, "d"),
    FIELD(ActivationShutdownPercent, "p"),
    FIELD(InactiveUserStatusDelayDays, "i"),
    FIELD(DemotionInactiveLeaderDelayDays, "l"),
    FIELD(MinActivityRankId, "r"),
    FIELD(RightsDeleteInactiveMembers, "t"))

VANTREL_TYPE(AllianceCityFlagSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(AllianceFlagsWeights, "w"),
    FIELD(OwnFlagKeepingBonusPercent, "o"),
    FIELD(BonusesDurationHours, "d"),
    FIELD(KeepingOwnFlagBonuses, "b"))

VANTREL_TYPE(CvCTournamentSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(LeaguesSizes, "s"),
    FIELD(MaxFullLeaguesToStartTournament, "f"),
    FIELD(MinAllianceMembersFilter, "u"),
    FIELD(AllianceCitySkinDurationHours, "d"),
    FIELD(AlliancesToDowngradeFraction, "p"),
    FIELD(RatingPosPredictionEnabled, "w"))

AllianceHelpSettings::AllianceHelpSettings(const SignInParameters& parameters) : SignInRecord(parameters) {
    // Members can request resources from each other. The server can send one limit for all resources. Without it,
    // members can request any amount of most resources, but no construction items. They can never request topazes and
    // future plasma.
    const auto limit = GetNullableValue<double>("alliance_help_resources_help_limit:");
    // The nullable value separates a limit of 0 from no limit. If 500 is sent, both this value and
    // the construction items get 500. If nothing is sent, this is the largest double and
    // construction items get 0. If 0 is sent, nothing can be requested.
    const double most = limit.value_or(std::numeric_limits<double>::max());
    // The amounts are positional, so their order must match the constructor of Resources.
    ResourcesHelpLimit = New<Resources>(most, most, most, most, most, most, /*constructionItems=*/limit.value_or(0),
                                        /*topazes=*/0, /*futurePlasma=*/0);
}
// Defined here because the header only forward-declares Resources.
AllianceHelpSettings::~AllianceHelpSettings() = default;

}
