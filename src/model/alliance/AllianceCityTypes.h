/*
 * Describes what the levels, skins, resource packs and technologies of an alliance's city cost,
 * require and give. A technology type holds a list with one configuration per level, and
 * AllianceCityTechnologyWrapper picks an entry from it and adds up the bonuses. The types refer to
 * each other through const references, so code that reads the configuration can't change these
 * objects by accident.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class AllianceResources;
class LocalizedText;
class Resources;

// The values are bits, so that GetPackType() can combine them.
VANTREL_FLAGS(AllianceResourcePackType, int32_t, None = 0, Cash = 1, TechPoints = 2, All = 4)

VANTREL_ENUM(AllianceCityTechnologyGroupId, int32_t, AttackingUnits = 1, DefensiveUnits = 2)

class AllianceCityLevelInfo : public Object {
    VANTREL_OBJECT(AllianceCityLevelInfo)
    double UpgradePriceCash = 0;
    double UpgradeTimeHrs = 0;
    std::optional<int32_t> RequiredTowersCount;
    std::optional<int32_t> RequiredTowersMinLevel;
    std::optional<int32_t> RequiredAllianceRank;  // the lowest allowed position in the ranking
    Dictionary<int32_t, int32_t> RequiredDowngrades;  // how many cities of enemies must be downgraded, by their level
    int32_t MinDowngradeLevel = 0;
    int32_t BonusHelpMembers = 0;
    // GetCityInfluenceBonus() reads this for the city's current level and not for its highest one,
    // so a downgrade changes the bonus.
    int32_t StaticInfluenceBonus = 0;
};

class AllianceCitySkinType : public Object {
    VANTREL_OBJECT(AllianceCitySkinType)
    int32_t Id = 0;
    Ref<const LocalizedText> NameLocalized;
    String UrlShop;
    String UrlMap;
    int32_t OffsetX = 0;
    int32_t OffsetY = 0;
    int32_t SizeX = 0;
    int32_t SizeY = 0;
    Ref<const LocalizedText> DescriptionLocalized;
    std::optional<TimeSpan> Duration;
};

class AllianceResourcesPack : public Object {
    VANTREL_OBJECT(AllianceResourcesPack)
    Ref<const Resources> Price;
    // The type needs its namespace here, because the member has the same name and hides the type
    // inside the class.
    Ref<const vantrel::AllianceResources> AllianceResources;

    /// Returns whether the pack contains cash, technology points or both.
    AllianceResourcePackType GetPackType() const;
};

class RequiredCityTechnology : public Object {
    VANTREL_OBJECT(RequiredCityTechnology)
    int32_t TypeId = 0;
    int32_t Level = 0;
};

class AllianceCityTechnologyLevelInfo : public Object {
    VANTREL_OBJECT(AllianceCityTechnologyLevelInfo)
    int32_t AllianceTechPointsPrice = 0;
    List<Ref<const RequiredCityTechnology>> RequiredCityTechnologies;
    double ConstructionSeconds = 0;
    // Percentages of different technologies are added, not multiplied: 5 and 10 give 15.
    double TroopsAttackBonusPercent = 0;
    double TroopsDefenceBonusPercent = 0;
    // GetSpeedBonusPercent() counts a negative value as 0 and doesn't look at
    // AffectedTroopsGroupIds.
    double TroopsMovementSpeedBonusPercent = 0;
    double TroopsResourcesConsumptionBonusPercent = 0;
    double InfluenceBonus = 0;
    // Limits the attack and defence bonuses to these groups of troops. If the list is null or
    // empty, GetTroopsBonus() gives no bonus to any group.
    List<int32_t> AffectedTroopsGroupIds;
};

class AllianceCityTechnologyType : public Object {
    VANTREL_OBJECT(AllianceCityTechnologyType)
    int32_t Id = 0;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    std::optional<AllianceCityTechnologyGroupId> GroupId;
    // The order matters, because the position stands for the level. For example, a technology of
    // level 5 in a city of level 3 uses index 2.
    List<Ref<const AllianceCityTechnologyLevelInfo>> LevelInfos;

    /// Returns the configuration of a level. The first level has the index 0.
    Ref<const AllianceCityTechnologyLevelInfo> GetLevelInfo(int32_t index) const;
};

}
