#include "screens/features/OpenedFeatures.h"

#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/profile/WisdomHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

using Id = OpenedFeatureKindId;
using OpenedFeatures = List<OpenedFeature>;

/// Returns a text about a feature. `part` is "name" or "description".
static String GetText(const char* part, Id kind) {
    auto name = ToString(kind);
    // For these features, the text keys use other names.
    if (kind == Id::AdditionalConstructionWorker) name = "AdditionalContructionWorker";
    if (kind == Id::ExternalSlots) name = "ExternalSlot";
    if (kind == Id::WisdomLevelsFeature) name = "WisdomLevels";
    return Localized(Format("openedFeaturePopup-{0}-{1}{2}", part, name.Substring(0, 1).ToLower(), name.Substring(1)));
}

/// Returns the name of the feature that the player has unlocked, or "" if it is unknown.
String OpenedFeature::Name() const {
    switch (Kind) {
    case Id::SceneObject: {
        const auto type = StaticData::GetObjectType(TypeId);
        const auto name = type ? LocalizedText::TextOf(type->Name) : String("");
        // A higher player level can also allow a higher level of a building that the player already has. So the name
        // contains this level, for example "Barracks: max level 10".
        return ObjectLevel > 1 ? Localized("openedFeaturePopup-name-level", name, ObjectLevel) : name;
    }
    case Id::ExternalBuilding: {
        const auto type =
            StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(ExternalBuildingTypeId{TypeId});
        return type ? LocalizedText::TextOf(type->Name) : String("");
    }
    case Id::WisdomLevel: {
        const auto skill = StaticData::Current()->WisdomSkillsData->GetSkill(TypeId);
        if (!skill || skill->ProvidedBonuses.IsNullOrEmpty()) return "";
        const auto names = skill->ProvidedBonuses.Select([](const auto& bonus) {
            // "Troop upkeep" without a percentage would sound like new costs. So use the text "Troop upkeep reduction".
            return bonus->Type == WisdomSkillBonusType::TroopsConsumptionBonus
                       ? Localized("controls-EffectType-TroopsCreditsConsumptionBonus")
                       : WisdomHelper::GetWisdomBonusName(bonus->Type);
        });
        return names.Count() > 1 ? Localized("controls-WisdomBonusType-complexSkill", String::Join(", ", names))
                                 : names[0];
    }
    default: return GetText("name", Kind);
    }
}

/// Returns a text that explains the unlocked feature, or "" if there is none.
String OpenedFeature::Description() const {
    const auto data = StaticData::Current();
    switch (Kind) {
    case Id::SceneObject: {
        const auto type = StaticData::GetObjectType(TypeId);
        if (!type) return "";
        if (type->TechnologyInfo) return LocalizedText::TextOf(type->TechnologyInfo->BonusDescription);
        return LocalizedText::TextOf(LocalizedText::IsNullOrEmpty(type->LongDescription)
                                         ? type->Description
                                         : type->LongDescription);
    }
    case Id::ExternalBuilding: {
        const auto type = data->ExternalSlotsData->GetExternalBuildingType(ExternalBuildingTypeId{TypeId});
        return type ? LocalizedText::TextOf(type->Description) : String("");
    }
    case Id::WisdomLevel: {
        const auto skill = data->WisdomSkillsData->GetSkill(TypeId);
        return skill && skill->VisualData ? LocalizedText::TextOf(skill->VisualData->Description) : String("");
    }
    default: return GetText("description", Kind);
    }
}

String OpenedFeature::Picture() const {
    switch (Kind) {
    case Id::SceneObject: {
        const auto type = StaticData::GetObjectType(TypeId);
        if (!type) return "Pictures/Rewards/Points";
        if (type->IsBuilding()) return Format("Pictures/Buildings/{0}Normal", TypeId);
        return Format(type->IsTroop() ? "Pictures/Troops/{0}" : "Pictures/Technologies/{0}", TypeId);
    }
    case Id::SessionChest: return "Pictures/Rewards/Chest";
    case Id::DailyQuests: return "Pictures/Rewards/Quests";
    case Id::SpecialQuests: return "Pictures/Places/Checklist";
    case Id::Vip: return "Pictures/Rewards/Vip";
    case Id::FutureCity: return "Pictures/Rewards/FuturePlasma";
    case Id::StrategyUnits: return "Pictures/Rewards/Troops";
    case Id::AdditionalConstructionWorker: return "Pictures/Rewards/Worker";
    case Id::ExternalSlots: return "Pictures/Rewards/Place";
    case Id::AnnexesFeature:
    case Id::ExternalBuilding: return "Pictures/Places/Outside";
    case Id::WisdomLevelsFeature:
    case Id::WisdomLevel: return "Pictures/Places/Lamp";
    default: return "Pictures/Rewards/Points";
    }
}

/// Some levels of a building or of troops require a certain player level. Adds a feature for each of these levels.
/// Ignores technologies.
static void AddLevels(OpenedFeatures& features, const SceneObjectType& type) {
    const auto& sale = type.SaleableInfo;
    if (!sale || !sale->LevelInfos || type.TechnologyInfo) return;
    for (int32_t level = 1; level <= sale->LevelInfos.Count(); ++level) {
        const int32_t userLevel = sale->LevelInfos[level - 1]->RequiredUserLevel.value_or(0);
        if (userLevel > 0)
            features.Add({.Kind = Id::SceneObject,
                          .ByUserLevel = userLevel,
                          .TypeId = type.Id,
                          .ObjectLevel = level,
                          .HasPopup = level == 1});
    }
}

/// A building can stand in different slots of the base. In some slots, its levels require a higher player level than
/// elsewhere. Adds a feature for each of these requirements.
static void AddLevelsBySlot(OpenedFeatures& features, const SceneObjectType& type) {
    if (!type.BuildingInfo || !type.BuildingInfo->LevelInfos) return;
    for (int32_t level = 1; level <= type.BuildingInfo->LevelInfos.Count(); ++level)
        if (const auto& slots = type.BuildingInfo->LevelInfos[level - 1]->RequirementsBySlot)
            for (const auto& slot : slots)
                if (slot.Value->UserLevel > 0)
                    features.Add({.Kind = Id::SceneObject,
                                  .ByUserLevel = slot.Value->UserLevel,
                                  .TypeId = type.Id,
                                  .ObjectLevel = level});
}

/// Adds the slots for outposts. The first slot unlocks the outposts themselves (`AnnexesFeature`). Each later slot
/// (`ExternalSlots`) makes room for one more outpost. Also adds each type of outpost.
static void AddExternalBuildings(OpenedFeatures& features, const ExternalSlotsSettings& slots) {
    if (!slots.BuildingsEnabled() || !slots.SlotUnlockLevels) return;
    for (int32_t i = 0; i < slots.SlotUnlockLevels.Count(); ++i)
        features.Add({.Kind = i == 0 ? Id::AnnexesFeature : Id::ExternalSlots,
                      .ByUserLevel = slots.SlotUnlockLevels[i],
                      .HasPopup = i == 0});
    // Some types of outposts are available as soon as the player has the first slot. The popup about the new level
    // already shows this slot, so it leaves out these types.
    if (const auto& data = StaticData::Current()->ExternalSlotsData)
        for (const auto& type : data->BuildingTypes)
            features.Add({.Kind = Id::ExternalBuilding,
                          .ByUserLevel = type->UserLevelRequired,
                          .TypeId = static_cast<int32_t>(type->TypeId),
                          .ShowInLevelUp = slots.SlotUnlockLevels.Count() == 0 ||
                                           type->UserLevelRequired > slots.SlotUnlockLevels[0]});
}

/// Adds the wisdom skills. The first skills are unlocked together with the wisdom feature itself. The popup about the
/// new level already shows this feature, so it leaves out the first skills.
static void AddWisdom(OpenedFeatures& features, const StaticWisdomSkillsData& data) {
    bool isFirstWisdomLevel = true;
    for (const auto& level : data.WisdomSkillTree) {
        if (!level.Value->Skills) continue;
        const int32_t userLevel = data.GetUserLevel(level.Key);
        for (const auto& skill : level.Value->Skills)
            features.Add({.Kind = Id::WisdomLevel,
                          .ByUserLevel = userLevel,
                          .TypeId = skill->Id,
                          .ShowInLevelUp = !isFirstWisdomLevel});
        if (isFirstWisdomLevel)
            features.Add({.Kind = Id::WisdomLevelsFeature, .ByUserLevel = userLevel, .HasPopup = true});
        isFirstWisdomLevel = false;
    }
}

OpenedFeatures OpenedFeature::GetAll() {
    const auto data = StaticData::Current();
    const auto settings = Features();
    auto features = OpenedFeatures::New();
    const auto add = [&](Id kind, std::optional<int32_t> level, bool hasPopup = false) {
        if (level > 0) features.Add({.Kind = kind, .ByUserLevel = *level, .HasPopup = hasPopup});
    };
    add(Id::SessionChest, settings->SessionChest->RequiredUserLevel);
    add(Id::Vip, settings->Vip->RequiredUserLevel);
    add(Id::Events, settings->GlobalEventsRangeLevel);
    add(Id::DailyQuests, settings->DailyQuestsRequiredLevel);
    add(Id::StrategyUnits, data->BlackMarketData->StrategyTroopsMinimalUserLevel);
    // Unlike `add`, also list the additional worker if its level is 0. The player then has this worker from the start.
    if (const auto level = settings->GiveWorkerOnLevel)
        features.Add({.Kind = Id::AdditionalConstructionWorker, .ByUserLevel = *level, .HasPopup = true});
    add(Id::SpecialQuests, settings->PeriodicQuests->MinRequiredUserLevel, /*hasPopup=*/true);
    if (settings->FutureCity->Enabled) add(Id::FutureCity, settings->FutureCity->RequiredUserLevel, /*hasPopup=*/true);
    AddExternalBuildings(features, *settings->ExternalSlots);
    for (const auto& type : data->SceneObjectTypes) {
        AddLevels(features, *type);
        AddLevelsBySlot(features, *type);
    }
    if (settings->WisdomSkills->Enabled && data->WisdomSkillsData) AddWisdom(features, *data->WisdomSkillsData);
    // Sort by player level. At the same player level, new buildings and features come before higher levels of old
    // buildings.
    return features.OrderBy(
        [](const OpenedFeature& feature) { return std::pair(feature.ByUserLevel, feature.ObjectLevel > 1); });
}

std::optional<OpenedFeature> OpenedFeature::GetForPopup(int32_t userLevel) {
    for (const auto& feature : GetAll())
        if (feature.ByUserLevel == userLevel && feature.HasPopup) return feature;
    return {};
}

}
