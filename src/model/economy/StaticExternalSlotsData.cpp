/*
 * Registers the configuration types of outposts and implements the arithmetic of their prices. A
 * key has a meaning only within its own type: "s" is `Screws` in a price, but `SpeedBonus` in a
 * troops bonus. Cache() turns the list of building types into the dictionary that lookups by id
 * use.
 */
#include "model/economy/StaticExternalSlotsData.h"

#include "base/Equality.h"
#include "base/Register.h"
#include "model/army/TroopsTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingPrice, Object,
    FIELD(Screws, "s"),
    FIELD(Resources, "r"))

VANTREL_TYPE(ExternalBuildingPrizeBonus, Object,
    FIELD(Prize, "u"),
    FIELD(CountLimit, "l"),
    FIELD(ConstructionMinutes, "m"))

VANTREL_TYPE(ExternalBuildingTroopsBonus, Object,
    FIELD(AttackBonus, "a"),
    FIELD(DefenceBonus, "d"),
    FIELD(SpeedBonus, "s"))

VANTREL_TYPE(RobotInfo, Object,
    FIELD(TroopsTypeId, "t"),
    FIELD(DefensiveBonus, "d"))

VANTREL_TYPE(ExternalBuildingLevelInfo, Object,
    FIELD(RequiredObjects, "r"),
    FIELD(ConstructionMinutes, "c"),
    FIELD(Price, "p"),
    FIELD(ScrewsForDestruction, "d"),
    FIELD(ReviveMinutes, "m"),
    FIELD(TroopsBonus, "t"),
    FIELD(PrizeBonus, "b"),
    FIELD(Resources, "s"),
    FIELD(RobotInfo, "w"))

VANTREL_TYPE(ExternalBuildingType, Object,
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(ExtendedDescription, "e"),
    FIELD(TypeId, "t"),
    FIELD(UserLevelRequired, "r"),
    FIELD(LevelInfos, "l"))

VANTREL_TYPE(StaticExternalSlotsData, Object,
    FIELD(BuildingTypes, "b"))

Ref<ExternalBuildingPrice> ExternalBuildingPrice::Clone() const {
    auto clone = New<ExternalBuildingPrice>(*this);
    // The copied member still refers to the same object, so without this step Add() on the clone
    // would change the original's resources too.
    if (Resources) clone->Resources = Resources->Clone();
    return clone;
}

Ref<ExternalBuildingPrice> ExternalBuildingPrice::Add(const ExternalBuildingPrice& other) {
    Screws += other.Screws;
    // Changes the existing object in place. Both prices must have `Resources`, even if only screws
    // are added.
    Resources->Add(*other.Resources);
    return this;
}

Ref<ExternalBuildingPrice> ExternalBuildingPrice::Subtract(const ExternalBuildingPrice& other) {
    Screws -= other.Screws;
    Resources->Subtract(*other.Resources);
    return this;
}

bool ExternalBuildingPrice::Equals(const Object& other) const {
    // The exact type is compared, which makes the cast below valid.
    if (&other.GetType() != &ThisType) return false;
    const auto& price = static_cast<const ExternalBuildingPrice&>(other);
    return Screws == price.Screws && AreEqual(Resources, price.Resources);
}

int32_t ExternalBuildingPrice::GetHashCode() const {
    // Uses the same two members as Equals(). The multiplication comes first: hashes 2 and 5 give
    // 794 ^ 5 = 799. Add() and Subtract() change the hash, so don't change a price while it is a
    // dictionary key.
    return static_cast<int32_t>(HashOf(Screws) * 397 ^ HashOf(Resources));
}

void StaticExternalSlotsData::Cache() {
    // Without building types the dictionary is empty, so every lookup finds nothing.
    _typeById = BuildingTypes ? BuildingTypes.ToDictionary(&ExternalBuildingType::TypeId)
                              : Dictionary<ExternalBuildingTypeId, Ref<const ExternalBuildingType>>::New();
}

}
