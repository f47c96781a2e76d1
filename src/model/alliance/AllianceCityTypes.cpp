/*
 * Registers the configuration types of the city with the short keys of their fields, and answers
 * what a resource pack contains and what a technology level offers.
 * AllianceCityTechnologyWrapper::GetLevelInfos() calls GetLevelInfo() for each technology and
 * skips those for which it returns null.
 */
#include "model/alliance/AllianceCityTypes.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/alliance/AllianceResources.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(AllianceCityLevelInfo, Object,
    FIELD(UpgradePriceCash, "c"),
    FIELD(UpgradeTimeHrs, "t"),
    FIELD(RequiredTowersCount, "e"),
    FIELD(RequiredTowersMinLevel, "l"),
    FIELD(RequiredAllianceRank, "r"),
    FIELD(RequiredDowngrades, "d"),
    FIELD(MinDowngradeLevel, "g"),
    FIELD(BonusHelpMembers, "h"),
    FIELD(StaticInfluenceBonus, "i"))

VANTREL_TYPE(AllianceCitySkinType, Object,
    FIELD(Id, "i"),
    FIELD(NameLocalized, "m"),
    FIELD(UrlShop, "us"),
    FIELD(UrlMap, "um"),
    FIELD(OffsetX, "ox"),
    FIELD(OffsetY, "oy"),
    FIELD(SizeX, "sx"),
    FIELD(SizeY, "sy"),
    FIELD(DescriptionLocalized, "t"),
    FIELD(Duration, "d"))

VANTREL_TYPE(AllianceResourcesPack, Object,
    FIELD(Price, "t"),
    FIELD(AllianceResources, "a"))

VANTREL_TYPE(RequiredCityTechnology, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"))

VANTREL_TYPE(AllianceCityTechnologyLevelInfo, Object,
    FIELD(AllianceTechPointsPrice, "t"),
    FIELD(RequiredCityTechnologies, "r"),
    FIELD(ConstructionSeconds, "u"),
    FIELD(TroopsAttackBonusPercent, "a"),
    FIELD(TroopsDefenceBonusPercent, "d"),
    FIELD(TroopsMovementSpeedBonusPercent, "m"),
    FIELD(TroopsResourcesConsumptionBonusPercent, "c"),
    FIELD(InfluenceBonus, "f"),
    FIELD(AffectedTroopsGroupIds, "g"))

VANTREL_TYPE(AllianceCityTechnologyType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "l"),
    FIELD(Description, "d"),
    FIELD(GroupId, "g"),
    FIELD(LevelInfos, "c"))

AllianceResourcePackType AllianceResourcesPack::GetPackType() const {
    // Each positive amount sets its own bit, so a pack with both kinds gives 1 | 2 = 3. The result
    // stays None if the pack has no resources object or both amounts are 0 or less.
    auto type = AllianceResourcePackType::None;
    if (AllianceResources && AllianceResources->Cash > 0) type |= AllianceResourcePackType::Cash;
    if (AllianceResources && AllianceResources->TechPoints > 0) type |= AllianceResourcePackType::TechPoints;
    return type;
}

Ref<const AllianceCityTechnologyLevelInfo> AllianceCityTechnologyType::GetLevelInfo(int32_t index) const {
    // A type without a list of levels is treated as an error in the configuration, so this throws.
    // An index outside the list is an expected case and gives null.
    if (!LevelInfos)
        throw InvalidOperationException(Format("AllianceCityTechnologyType (id = {0}): LevelInfos is NULL", Id));
    // With 5 levels, the indexes 0 to 4 are valid. Callers pass the level minus 1, so level 0
    // arrives as -1 and must give null here.
    return index >= 0 && index < LevelInfos.Count() ? LevelInfos[index] : nullptr;
}

}
