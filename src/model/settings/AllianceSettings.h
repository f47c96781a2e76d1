#pragma once

#include "services/settings/SignInParameters.h"

namespace vantrel {

class AllianceTacticsBonuses;
class Resources;
enum class AllianceMemberRankId : int32_t;

class AllianceSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool InfluenceEnabled = Has("influence_enabled");
    bool AcademyInviteEnabled = Has("academy_invite_enabled");
    bool AchievementsLevelsEnabled = Has("achievements_levels");
    bool ShortNamesEnabled = Has("alliances_short_names_enabled");
    bool UseOldTowerReinforcementsVisibleForMinAllianceRank =
        GetValue("Use_Old_Tower_Reinforcements_Visible_For_Min_Alliance_Rank", true);
    bool AllianceNeedConsulate = Has("alliance_need_consulate");
    int32_t AcademyLimit = GetValue("alliance_academy_limit:", 0);
};

/// Settings of the challenge between alliances. An alliance gets points for its battles and its mining. Each `Factor`
/// is the number of points for a single unit, resource or other item of its kind.
class AllianceEventSettings : public Object {
    VANTREL_OBJECT(AllianceEventSettings)
    double EnemyRaidFactor = 0;
    double EnemyOccupationFactor = 0;
    double RaidedResourcesFactor = 0.001;
    double UnitsDestroyedFactor = 0;
    double OffenceDestroyedFactor = 0.05;
    double DefenceDestroyedFactor = 0.05;
    double ReconUnitsDestroyedFactor = 0.05;
    double TowersDestroyedFactor = 0;
    double TowersDestroyedLevel1Factor = 0;
    double TowersDestroyedLevel2Factor = 2000;
    double TowersDestroyedLevel3Factor = 3000;
    double TowersDestroyedLevel4Factor = 5000;
    double TowersDestroyedLevel5Factor = 10000;
    double ResourcesMinesCollectedFactor = 0.0005;
    double BiochipsMinesCollectedFactor = 0.001;
    double GoldMoneyMinesCollectedFactor = 0.0375;
    double ResourcesDynamicMinesCollectedFactor = 0.0005;
    double BiochipsDynamicMinesCollectedFactor = 0.001;
    double GoldMoneyDynamicMinesCollectedFactor = 0.0375;
    double DailyMaximumRaidedResourcesScores = 35000;
    double DailyMaximumMinedResourcesScores = 5000;
    double DailyMaximumDynamicMinedResourcesScores = 5000;
    double ChallengeDurationHours = 168;
};

class AllianceHelpSettings : public SignInRecord {
public:
    explicit AllianceHelpSettings(const SignInParameters& parameters);
    ~AllianceHelpSettings() override;

    bool Enabled = Has("alliance_help_enabled");
    bool RequestCountLimitedByWorkers = Has("request_count_limited_by_workers");
    bool DoubleMoneyLimitEnabled = Has("double_money_limit_enabled");
    int32_t ConsulateActivationUserLevel = GetValue("alliance_help_conslulate_activation_userlevel:", 0);
    /// The limit for each resource that members can send to each other.
    Ref<const Resources> ResourcesHelpLimit;
};

/// The rules for inactive alliances and members. For example, the server can delete an inactive alliance, or give the
/// rank of an inactive leader to another member.
class AllianceActivitySettings : public Object {
    VANTREL_OBJECT(AllianceActivitySettings)
    bool Enabled = false;
    bool RemoveInactiveAllianceEnabled = false;
    bool DemotionInactiveLeaderEnabled = false;
    int32_t AllianceShutdownDaysDelay = 0;
    int32_t ActivationShutdownPercent = 0;
    int32_t InactiveUserStatusDelayDays = 0;
    int32_t DemotionInactiveLeaderDelayDays = 0;
    AllianceMemberRankId MinActivityRankId{};
    List<int32_t> RightsDeleteInactiveMembers;
};

/// Settings of the tournament in which alliance cities capture flags.
class AllianceCityFlagSettings : public Object {
    VANTREL_OBJECT(AllianceCityFlagSettings)
    bool Enabled = false;
    List<int32_t> AllianceFlagsWeights;
    int32_t OwnFlagKeepingBonusPercent = 0;
    double BonusesDurationHours = 0;
    Ref<AllianceTacticsBonuses> KeepingOwnFlagBonuses;

    static constexpr int32_t MinAllianceCityLevel = 3;
    static constexpr int32_t MinAllianceCityDaysExists = 1;
};

/// Settings of the tournament in which alliance cities fight against each other.
class CvCTournamentSettings : public Object {
    VANTREL_OBJECT(CvCTournamentSettings)
    bool Enabled = false;
    List<int32_t> LeaguesSizes;
    int32_t MaxFullLeaguesToStartTournament = 0;
    int32_t MinAllianceMembersFilter = 0;
    int32_t AllianceCitySkinDurationHours = 0;
    int32_t AlliancesToDowngradeFraction = 0;
    bool RatingPosPredictionEnabled = false;
};

}
