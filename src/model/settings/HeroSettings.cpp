/*
 * Registers the fields of `DragonSettings` under the short keys that identify them in serialized
 * data.
 */
#include "model/settings/HeroSettings.h"

#include "base/Register.h"
#include "model/heroes/Hit.h"

namespace vantrel {

// The keys are part of the data format, so a field can be renamed freely but its key can't. Keys
// are compared as whole strings: `i`, `ii` and `iip` belong to three different fields.
VANTREL_TYPE(DragonSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(AbilityInstantEnabled, "i"),
    FIELD(ActiveAbilitiesLimitEnabled, "v"),
    FIELD(MaxActiveAbilitiesCount, "b"),
    FIELD(MaxActivationPerDay, "d"),
    FIELD(MaxActiveVipAbilitiesCount, "m"),
    FIELD(MaxHits, "u"),
    FIELD(MaxFightsPerDay, "p"),
    FIELD(HitsRefreshTimeInHours, "t"),
    FIELD(AbilityExpirationTimeInHours, "a"),
    FIELD(AbilityCancellationPeriodInMinutes, "y"),
    FIELD(SlotOpenImprovementPrice, "g"),
    FIELD(MonsterMaxHealth, "n"),
    FIELD(MonsterLastHitPowerFactor, "x"),
    FIELD(RenamePrice, "l"),
    FIELD(HitsRefreshPrice, "w"),
    FIELD(IgnoredAbilityTypeIds, "h"),
    FIELD(FirstFightHitListTemplate, "c"),
    FIELD(DragonPointTournamentFactor, "j"),
    FIELD(InstantImprovementEnabled, "ii"),
    FIELD(DragonPointInstantImprovementPriceFactor, "iip"))

}
