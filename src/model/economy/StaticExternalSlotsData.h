/*
 * Describes the outposts that a player can build: what each level costs and requires, how long it
 * takes, and what it gives. `StaticExternalSlotsData` holds the building types, and each type has
 * its list of levels. A level refers to its price and to its bonuses for production, troops or
 * robots. Cache() must run after loading and before the first lookup by type id. The loaded parts
 * are referred to as const, because all users share them.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class LocalizedText;
class RequiredObject;
class Resources;
class UserPrize;
// The fixed underlying type lets `RobotInfo` hold a value of this enum without including its
// enumerators.
enum class TroopsTypeId : int32_t;

VANTREL_ENUM(ExternalBuildingTypeId, int32_t, TitaniteMine = 0, UraniumMine = 1, MoneyMine = 2, ScrewsMine = 3,
             BoostProducer = 4, TowerWeak = 5, TowerStrong = 6, Stables = 7, InfantryArmouredCampDefensive = 8,
             InfantryArmouredCampOffensive = 9, ArtilleryCampDefensive = 10, ArtilleryCampOffensive = 11,
             AirCampDefensive = 12, AirCampOffensive = 13)

class ExternalBuildingPrice : public Object {
    VANTREL_OBJECT(ExternalBuildingPrice)
    double Screws = 0;
    // The namespace is needed because the member has the same name as its type.
    Ref<vantrel::Resources> Resources;

    Ref<ExternalBuildingPrice> Clone() const;
    // Add() and Subtract() change this price, and also return it.
    Ref<ExternalBuildingPrice> Add(const ExternalBuildingPrice& other);
    // There is no lower limit for `Screws`: subtracting 8 from 5 leaves -3.
    Ref<ExternalBuildingPrice> Subtract(const ExternalBuildingPrice& other);
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// The product of one production cycle of an outpost.
class ExternalBuildingPrizeBonus : public Object {
    VANTREL_OBJECT(ExternalBuildingPrizeBonus)
    Ref<const UserPrize> Prize;
    std::optional<int32_t> CountLimit;  // production stops when this number waits to be collected
    double ConstructionMinutes = 0;
};

/// The bonuses that an outpost gives to troops, in percent. The keys are troop types.
class ExternalBuildingTroopsBonus : public Object {
    VANTREL_OBJECT(ExternalBuildingTroopsBonus)
    Dictionary<int32_t, int32_t> AttackBonus;
    Dictionary<int32_t, int32_t> DefenceBonus;
    Dictionary<int32_t, int32_t> SpeedBonus;
};

class RobotInfo : public Object {
    VANTREL_OBJECT(RobotInfo)
    vantrel::TroopsTypeId TroopsTypeId{};
    double DefensiveBonus = 0;
};

class ExternalBuildingLevelInfo : public Object {
    VANTREL_OBJECT(ExternalBuildingLevelInfo)
    List<Ref<const RequiredObject>> RequiredObjects;
    double ConstructionMinutes = 0;
    // Add() and Subtract() can't be called on this const price. To compute with it, call Clone()
    // first and change the copy.
    Ref<const ExternalBuildingPrice> Price;
    double ScrewsForDestruction = 0;
    double ReviveMinutes = 0;
    Ref<const ExternalBuildingTroopsBonus> TroopsBonus;
    Ref<const ExternalBuildingPrizeBonus> PrizeBonus;
    Ref<const vantrel::Resources> Resources;
    Ref<const vantrel::RobotInfo> RobotInfo;
};

// The list of levels, `LevelInfos`, comes from the base class `LeveledTypeInfo`.
class ExternalBuildingType : public Object, public LeveledTypeInfo<ExternalBuildingLevelInfo> {
    VANTREL_OBJECT(ExternalBuildingType)
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    Ref<const LocalizedText> ExtendedDescription;
    ExternalBuildingTypeId TypeId{};
    int32_t UserLevelRequired = 0;
};

class StaticExternalSlotsData : public Object {
    VANTREL_OBJECT(StaticExternalSlotsData)
    List<Ref<const ExternalBuildingType>> BuildingTypes;

    /// Creates `_typeById`, which GetExternalBuildingType() uses. `StaticData` calls this after loading the
    /// configuration.
    void Cache();

    // Returns null if the configuration has no building of this type.
    Ref<const ExternalBuildingType> GetExternalBuildingType(ExternalBuildingTypeId typeId) const {
        return _typeById.GetValueOrDefault(typeId);
    }

private:
    // Derived from `BuildingTypes` and not registered as a field, so loading doesn't fill it. If
    // the list changes, Cache() has to run again.
    Dictionary<ExternalBuildingTypeId, Ref<const ExternalBuildingType>> _typeById;
};

}
