/*
 * Holds the settings for generals, wisdom skills and dragons. The first two classes read their own
 * sign-in entries while they are constructed, whereas `DragonSettings` is a registered object that
 * starts with the defaults below and is filled through its registered keys.
 */
#pragma once

#include "base/DateTime.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

class Hit;

class GeneralsSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("generals_enabled");
    bool GiveTopazesForLevelUp = Has("topazes_on_grl_lvlup");
    bool RaidGeneralsEnabled = Has("raid_generals_enabled");
    /* Either end of the reward period can be empty, independently of the other, so check both
       before computing with them. */
    std::optional<DateTime> RaidRewardStartTime =
        GetRequiredJson<std::optional<DateTime>>("generals_raid_reward_start_time");
    std::optional<DateTime> RaidRewardFinishTime =
        GetRequiredJson<std::optional<DateTime>>("generals_raid_reward_finish_time");
};

class WisdomSkillsSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("wisdom_skills");
    bool ExperienceInfluenceEnabled = Has("ws_experience_influence_enabled");
    double Discount = GetValue("ws_discount", 0.0);
    bool SecondAbilityIsSaleable = Has("ws_sell2abl_enabled");
};

/* The limits and prices have usable defaults even while `Enabled` is false. A limit above 0
   therefore doesn't show that the feature is on. */
class DragonSettings : public Object {
    VANTREL_OBJECT(DragonSettings)
    bool Enabled = false;
    bool AbilityInstantEnabled = false;
    bool ActiveAbilitiesLimitEnabled = true;
    int32_t MaxActiveAbilitiesCount = 6;
    int32_t MaxActivationPerDay = 100;
    int32_t MaxActiveVipAbilitiesCount = 1;
    int32_t MaxHits = 6;
    int32_t MaxFightsPerDay = 100;
    double HitsRefreshTimeInHours = 3;
    double AbilityExpirationTimeInHours = 1;
    /* In minutes, unlike the two times above, which are in hours. */
    double AbilityCancellationPeriodInMinutes = 1;
    double SlotOpenImprovementPrice = 10;
    double MonsterMaxHealth = 100;
    double MonsterLastHitPowerFactor = 0.75;
    double RenamePrice = 50;
    double HitsRefreshPrice = 300;
    List<int32_t> IgnoredAbilityTypeIds;
    List<Ref<Hit>> FirstFightHitListTemplate;
    double DragonPointTournamentFactor = 0.2;
    bool InstantImprovementEnabled = false;
    double DragonPointInstantImprovementPriceFactor = 0.25;
};

}
