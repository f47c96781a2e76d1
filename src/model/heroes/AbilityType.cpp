/*
 * Registers the fields of the ability configuration types under short names and implements the
 * deep copy of a research price. A short name has to be unique just within its own type: "r" is
 * Resources in a price but RequiredAbilities in an ability type.
 */
#include "model/heroes/AbilityType.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/heroes/DragonResources.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(RequiredAbility, Object,
    FIELD(AbilityTypeId, "i"),
    FIELD(RequiredLevel, "l"))

VANTREL_TYPE(AbilityImprovementPrice, Object,
    FIELD(DragonPoints, "p"),
    FIELD(Resources, "r"),
    FIELD(DragonResources, "d"))

VANTREL_TYPE(AbilityBonus, Object,
    FIELD(Experience, "e"),
    FIELD(EffectValue, "v"),
    FIELD(Troops, "t"))

VANTREL_TYPE(AbilityTypeLevelInfo, Object,
    FIELD(ImprovementSeconds, "s"),
    FIELD(ImprovementPrice, "i"),
    FIELD(ActivationPrice, "a"),
    FIELD(Bonus, "b"))

VANTREL_TYPE(AbilityType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(RequiredAbilities, "r"),
    FIELD(EffectTypeId, "e"),
    FIELD(GroupId, "g"),
    FIELD(TreeId, "t"),
    FIELD(LevelInfos, "l"),
    FIELD(HidesByAbilityId, "h"))

Ref<AbilityImprovementPrice> AbilityImprovementPrice::Clone() const {
    // Copying the object copies its references, so both prices share their resources until the
    // next lines replace them. A null reference stays null.
    auto clone = New<AbilityImprovementPrice>(*this);
    if (Resources) clone->Resources = Resources->Clone();
    if (DragonResources) clone->DragonResources = DragonResources->Clone();
    return clone;
}

}
