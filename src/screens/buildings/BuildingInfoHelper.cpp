#include "screens/buildings/BuildingInfoHelper.h"

#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/map/RaidWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

/// Returns true if the requirement is an item from a pack. If only such items are missing, the building isn't locked,
/// because the player can buy them.
static bool IsPackItem(const Ref<const RequiredObject>& required) {
    return required->RequiredType == RequiredType::BlackMarketPackItem;
}

/// Returns whether the player can build or upgrade the building, or what locks it. `Build` means that the building
/// already exists. If several requirements are missing, a missing achievement is returned first.
BuildingStateType BuildingInfoHelper::GetBuildingStateType(const SceneObject& building) {
    const auto& buyable = building.Buyable();
    if (const auto& missing = buyable.MissingObjects) {
        if (missing.Any([](const auto& required) { return required->RequiredType == RequiredType::Achievement; }))
            return BuildingStateType::LockedRequireAchievement;
        // Missing items from packs don't lock the building, because the player can buy them.
        if (!missing.All(IsPackItem)) return BuildingStateType::Locked;
    }
    if (buyable.Status == BuyableStatus::LowUserLevel) return BuildingStateType::LockedByUserLevel;
    return building.IsBuilt() ? BuildingStateType::Build : BuildingStateType::Unlocked;
}

/// Returns whether the building's screen shows the construction of the next level, the missing requirements, or
/// neither. A `Shortened` screen always shows neither.
BuildingConstructionInfoType BuildingInfoHelper::GetConstructionInfoType(const SceneObject& building,
                                                                         BuildingStateType state,
                                                                         BuildingInfoMode mode) {
    using Info = BuildingConstructionInfoType;
    if (mode == BuildingInfoMode::Shortened) return Info::None;
    const bool isBroken = building.BuildingInfo && building.BuildingInfo->Broken;
    if (isBroken) return Info::ConstructionInfo;  // the requirements of the next level don't matter for a repair
    switch (state) {
    case BuildingStateType::Unlocked: return Info::ConstructionInfo;
    // The screen shows the progress of the missing achievement in addition to the construction.
    case BuildingStateType::LockedRequireAchievement: return Info::ConstructionInfo;
    case BuildingStateType::Build: return building.IsUpgradable() ? Info::ConstructionInfo : Info::None;
    default: return Info::RequiredInfo;
    }
}

/// Decorations, defences, the command center and the research center never show a lock either.
bool BuildingInfoHelper::IsBuildingUILocked(const SceneObject& building) {
    const bool isCenter = building.TypeId == BuildingTypeId::BuildingIdCommandCenter ||
                          building.TypeId == BuildingTypeId::BuildingIdResearchCenter;
    if (isCenter) return false;
    const auto type = building.Type();
    if (!type || !type->BuildingInfo || type->BuildingInfo->IsDecor() || type->BuildingInfo->IsDefensive())
        return false;
    if (building.Level() > 1) return false;
    const auto& buyable = building.Buyable();
    return buyable.Status == BuyableStatus::LowUserLevel || buyable.MissingObjects;
}

bool BuildingInfoHelper::IsInstantUpgradeAvailable(const SceneObject& building) {
    const auto& buyable = building.Buyable();
    if (buyable.StatusForInstantBuying == BuyableStatus::CannotBeBought) return false;
    if (buyable.StatusForInstantBuying == BuyableStatus::RequiredObjectsMissing && buyable.MissingObjects) {
        // Missing items from packs don't lock the building, because the player can buy them.
        const bool onlyPackItemsMissing = buyable.MissingObjects.All(IsPackItem);
        if (!onlyPackItemsMissing) return false;
    }
    if (building.InProgress() || buyable.Status == BuyableStatus::LowUserLevel) return false;
    const auto state = GetBuildingStateType(building);
    return GetConstructionInfoType(building, state, BuildingInfoMode::Full) != BuildingConstructionInfoType::None;
}

List<Ref<const RequiredObject>> BuildingInfoHelper::GetRequiredObjects(const SceneObject& building) {
    const auto& missing = building.Buyable().MissingObjects;
    if (!missing) return List<Ref<const RequiredObject>>::New();
    return missing.Where([](const auto& required) { return !IsPackItem(required); })
        .OrderByDescending([](const auto& required) { return required->Level; });
}

std::optional<int32_t> BuildingInfoHelper::GetRequiredRaid(const UserReadGuard& user, const SceneObject& building) {
    const auto sale = building.SaleableInfo();
    return sale && user.Raids().MaxWonLevel() < sale->RequiredRaidLocationMaxWonLevel
               ? sale->RequiredRaidLocationMaxWonLevel
               : std::nullopt;
}

std::optional<int32_t> BuildingInfoHelper::GetRequiredUserLevel(const SceneObject& building,
                                                                std::optional<int32_t> slotId) {
    if (building.Buyable().Status != BuyableStatus::LowUserLevel) return {};
    const auto type = building.Type();
    const int32_t level = building.Level() < building.MaxLevel() ? building.NextLevel() : building.Level();
    const auto levelInfo = type->BuildingInfo->GetLevelInfo(level);
    if (slotId && levelInfo && levelInfo->RequirementsBySlot)
        if (const auto* requirements = levelInfo->RequirementsBySlot.Find(*slotId)) return (*requirements)->UserLevel;
    const auto sale = building.SaleableInfo();
    return sale ? sale->RequiredUserLevel : std::nullopt;
}

int32_t BuildingInfoHelper::GetBuildingLevel(const SceneObject& building) {
    return building.IsBuilt() ? building.Level() : building.NextLevel();
}

String BuildingInfoHelper::GetBuildingLevelString(const SceneObject& building) {
    if (!building.IsBuilt() || building.MaxLevel() < 1) return "";
    return Format("{0} {1}/{2}", Localized("forms-buildingInfo-level"), building.Level(), building.MaxLevel());
}

/// Returns advice about how to use the bunker, the logistics center, or a mine that stores resources. Returns "" for
/// other buildings.
static String GetAdvice(const SceneObject& building) {
    const auto text = [](const char* key) { return Localized(key); };
    if (building.TypeId == BuildingTypeId::BuildingIdBunker) return text("forms-buildingInfo-bunkerRecommendation");
    if (building.TypeId == BuildingTypeId::BuildingIdLogisticsCenter)
        return text("forms-buildingInfo-logisticCenterExtraText");
    const auto level = building.IsBuilt() && building.Type()->BuildingInfo->IsResource()
                           ? BuildingInfoHelper::GetBuildingLevelInfo(building)
                           : nullptr;
    if (!Features()->LocalStorage->Enabled || !level || !level->LocalStorageLimit ||
        level->LocalStorageLimit->IsEmpty())
        return "";
    return text(building.TypeId == BuildingTypeId::FuturePlasmaMine
                    ? "forms-buildingInfo-futurePlasmaProduction-extraDescription"
                    : "forms-buildingInfo-resourceProduction-description");
}

/// Returns the key of the text about new troops that go to the bunker automatically. Returns null if the building
/// doesn't train troops.
static const char* GetAutomaticBunkerKey(int32_t buildingTypeId) {
    switch (buildingTypeId) {
    case BuildingTypeId::BuildingIdBarracks: return "forms-buildingInfo-autoBunker-infantry";
    case BuildingTypeId::BuildingIdMotorizedInfantryFactory: return "forms-buildingInfo-autoBunker-armoured";
    case BuildingTypeId::BuildingIdArtillerySystemsCenter: return "forms-buildingInfo-autoBunker-artillery";
    case BuildingTypeId::BuildingIdAirbase: return "forms-buildingInfo-autoBunker-air";
    default: return nullptr;
    }
}

/// Returns a text that names the first level at which newly trained troops go to the bunker automatically. Returns ""
/// if no level does this.
static String DescribeAutomaticBunker(const SceneObjectType& type) {
    const char* key = GetAutomaticBunkerKey(type.Id);
    if (!key) return "";
    for (int32_t level = 1;; ++level) {
        const auto info = type.BuildingInfo->GetLevelInfo(level);
        if (!info) return "";
        const auto& percentByGroup = info->TroopsMovedToBunkerAfterFinished;
        if (percentByGroup && percentByGroup.Any([](const auto& percent) { return percent.Value > 0; }))
            return Localized(key, level);
    }
}

String BuildingInfoHelper::GetExtraDescription(const SceneObject& building) {
    const auto sale = building.SaleableInfo();
    const bool needsItems = sale && sale->Price && sale->Price->ConstructionItems > 0;
    const List<String> parts{GetAdvice(building),
                             needsItems ? Localized("forms-buildingInfo-constructionItemsRequirment") : String(""),
                             DescribeAutomaticBunker(*building.Type())};
    return String::Join("\n\n", parts.Where([](const String& part) { return part != ""; }));
}

std::optional<int32_t> BuildingInfoHelper::GetDefencePoints(const SceneObjectType& type) {
    const auto first = type.BuildingInfo->GetLevelInfo(1);
    return first ? first->DefenceBonusPoints : std::nullopt;
}

Ref<const BuildingLevelInfo> BuildingInfoHelper::GetBuildingLevelInfo(const SceneObject& building) {
    const auto type = building.Type();
    return type && type->BuildingInfo ? type->BuildingInfo->GetLevelInfo(GetBuildingLevel(building)) : nullptr;
}

/// Returns the key of the screen's title: "decoration", "defence" or a general one.
static const char* GetTitleKey(const SceneObjectType& type) {
    const auto& building = *type.BuildingInfo;
    if (!building.DefensiveKind) {
        const bool isDecoration =
            building.GroupId >= BuildingGroupId::DecorForSector && building.GroupId <= BuildingGroupId::DecorForLand;
        return isDecoration ? "forms-buildingInfo-decoration" : "forms-buildingInfo-headergeneralTitle";
    }
    const bool isTower =
        building.DefensiveKind == DefensiveKind::Tower || building.DefensiveKind == DefensiveKind::Robot;
    // The extractor rig stands among the defences, but it has the title of a normal building.
    return isTower && type.Id != BuildingTypeId::BuildingIdExtractorRig ? "forms-buildingInfo-defenceBuilding"
                                                                        : "forms-buildingInfo-headergeneralTitle";
}

String BuildingFormatHelper::GetFormattedBuildingString(const Ref<const SceneObjectType>& type) {
    if (!type) return nullptr;
    return Localized(GetTitleKey(*type), LocalizedText::TextOf(type->Name));
}

}
