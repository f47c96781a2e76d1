#include "screens/quests/QuestsHelper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTypes.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticQuestData.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/FeatureStates.h"
#include "screens/quests/RequiredSceneObjectHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

using PeriodicWrapper = PeriodicQuestWrapper;

namespace {

/// The text for the title of a quest, and the values for its placeholders.
struct QuestNameParameters {
    String BaseNameString, FirstParameter, SecondParameter, ThirdParameter;

    void SetBase(const char* key) {
        if (key) BaseNameString = Localized(key);
    }
};

String NameOf(const Ref<const SceneObjectType>& type) { return type ? LocalizedText::TextOf(type->Name) : String(); }

// The following functions return the text keys for the filters of periodic quests. They return null if the quest's own
// text should be used.

/// Returns the key of the name for a quest about training or buying troops of this group. Groups such as `Infantry2`
/// share the text of their main group. Returns null if there is no name.
const char* TroopsTitle(TroopsGroupId group, bool isBought) {
    switch (group) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2:
        return isBought ? "periodicQuest-buyInfantryTroops-name" : "periodicQuest-trainInfantryTroops-name";
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2:
        return isBought ? "periodicQuest-buyArtilleryTroops-name" : "periodicQuest-trainArtilleryTroops-name";
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2:
        return isBought ? "periodicQuest-buyArmouredTroops-name" : "periodicQuest-trainArmouredTroops-name";
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2:
        return isBought ? "periodicQuest-buyAerospaceTroops-name" : "periodicQuest-trainAerospaceTroops-name";
    default: return nullptr;
    }
}

/// Some quests ask the player to complete other quests. Returns the key of the name for such a quest, or null if there
/// is none. The texts call periodic quests "tasks", for example "Complete 5 weekly tasks". A quest that requires tasks
/// names their group. A quest that requires ordinary daily quests names their category.
const char* QuestsTitle(const QuestCompletionPeriodic& periodic) {
    if (const auto group = PeriodicWrapper::GetRequiredQuestGroupId(periodic)) {
        switch (PeriodicQuestGroupId{*group}) {
        case PeriodicQuestGroupId::Daily: return "periodicQuest-completePeriodicDailyQuests-name";
        case PeriodicQuestGroupId::Weekly: return "periodicQuest-completeWeeklyQuests-name";
        default: return nullptr;
        }
    }
    const bool isDaily =
        PeriodicWrapper::GetRequiredQuestCategoryId(periodic) == static_cast<int32_t>(QuestCategoryId::Daily);
    return isDaily ? "periodicQuest-completeDailyQuests-name" : nullptr;
}

/// The hero's items have four tiers. Returns the key of the name for a quest about upgrading an item of this tier or a
/// higher one. The keys contain names of troops instead of tiers. For example, the text of `armouredOrGreater` says
/// "tier 2+".
const char* HeroItemTitle(InventoryItemTier tier) {
    switch (tier) {
    case InventoryItemTier::Tier1: return "periodicQuest-upgradeHeroItem-withMinLevel-infantryOrGreater-name";
    case InventoryItemTier::Tier2: return "periodicQuest-upgradeHeroItem-withMinLevel-armouredOrGreater-name";
    case InventoryItemTier::Tier3: return "periodicQuest-upgradeHeroItem-withMinLevel-artilleryOrGreater-name";
    case InventoryItemTier::Tier4: return "periodicQuest-upgradeHeroItem-withMinLevel-aerospace-name";
    default: return nullptr;
    }
}

/// Returns the key of the name for a quest about helping members of the alliance. Returns null if any help counts, or
/// if this kind of help has no name of its own.
const char* HelpTitle(const QuestCompletionPeriodic& periodic) {
    const auto type = PeriodicWrapper::GetRequiredAllianceHelpTypeId(periodic);
    if (!type) return nullptr;
    if (EmbassyNavigation::IsDevelopmentRequest(AllianceHelpRequestTypeId{*type}))
        return "periodicQuest-allianceDevelopmentHelp-name";
    switch (AllianceHelpRequestTypeId{*type}) {
    case AllianceHelpRequestTypeId::Attack:
    case AllianceHelpRequestTypeId::AttackSector:
    case AllianceHelpRequestTypeId::AttackTower:
    case AllianceHelpRequestTypeId::AttackAllianceCity: return "periodicQuest-allianceAttackHelp-name";
    default: return nullptr;
    }
}

/// Returns the key of the name for a quest about scouting or fighting a certain kind of target. Returns null if any
/// target counts.
const char* TargetTitle(const QuestCompletionPeriodic& periodic, bool isScouted) {
    const auto type = PeriodicWrapper::GetRequiredTargetTypeId(periodic);
    if (!type) return nullptr;
    switch (TargetObjectTypeId{*type}) {
    case TargetObjectTypeId::Sector:
        return isScouted ? "periodicQuest-intelligenceMapObject-sector-name"
                         : "periodicQuest-battlePowerPoint-sector-name";
    case TargetObjectTypeId::RaidLocation:
        return isScouted ? "periodicQuest-intelligenceMapObject-raidLocation-name"
                         : "periodicQuest-battlePowerPoint-raidLocation-name";
    case TargetObjectTypeId::Mine:
        return isScouted ? "periodicQuest-intelligenceMapObject-mine-name"
                         : "periodicQuest-battlePowerPoint-mine-name";
    case TargetObjectTypeId::Tower:
        return isScouted ? "periodicQuest-intelligenceMapObject-tower-name"
                         : "periodicQuest-battlePowerPoint-tower-name";
    case TargetObjectTypeId::DynamicMine:
        return isScouted ? "periodicQuest-intelligenceMapObject-dynamicMine-name"
                         : "periodicQuest-battlePowerPoint-dynamicMine-name";
    case TargetObjectTypeId::AllianceCity:
        return isScouted ? "periodicQuest-intelligenceMapObject-allianceCity-name"
                         : "periodicQuest-battlePowerPoint-allianceCity-name";
    default: return nullptr;
    }
}

/// Returns the key of the text for a rarity. Rarities are shown as roman numbers.
const char* RarityTitle(GeneralRarity rarity) {
    switch (rarity) {
    case GeneralRarity::FirstRarity: return "common-romanNumber-one";
    case GeneralRarity::SecondRarity: return "common-romanNumber-two";
    case GeneralRarity::ThirdRarity: return "common-romanNumber-three";
    case GeneralRarity::FourthRarity: return "common-romanNumber-four";
    case GeneralRarity::FifthRarity: return "common-romanNumber-five";
    default: return nullptr;
    }
}

const char* ResourceKey(ResourceTypeId type) {
    switch (type) {
    case ResourceTypeId::Money: return "forms-radar-resourceType-money";
    case ResourceTypeId::Uranium: return "forms-radar-resourceType-uranium";
    case ResourceTypeId::Titanite: return "forms-radar-resourceType-titanite";
    default: return nullptr;
    }
}

String TextOrNone(const char* key) { return key ? Localized(key) : String(""); }

/// Fills in the name of a periodic quest about troops. The quest requires a certain type, a group such as infantry, or
/// any troops. For any troops, keeps the default name. `isBought` is true if the player must buy the troops instead of
/// training them.
void SetTroops(const PeriodicQuestFilter& filter, bool isBought, QuestNameParameters& name) {
    if (filter.TroopsTypeIds.IsNullOrEmpty()) {
        if (filter.TroopsGroupId) name.SetBase(TroopsTitle(*filter.TroopsGroupId, isBought));
    } else if (const auto type = StaticData::GetObjectType(filter.TroopsTypeIds[0])) {  // the text names one type only
        // There is a text for training a certain type, but none for buying it. So a quest about buying keeps its
        // default name.
        if (!isBought) name.SetBase("periodicQuest-trainTroopsByTypeId-name");
        name.SecondParameter = NameOf(type);  // the first parameter is the number of troops
    }
}

/// Fills in the name of a daily, weekly or monthly quest. The quest can have a filter. For example, a filter for
/// infantry means that only infantry counts. If there is a special text for this filter, such as "Train 50 infantry",
/// it replaces the quest's default name.
void SetPeriodic(const QuestCompletionPeriodic& periodic, QuestNameParameters& name) {
    if (!periodic.QuestData) return;
    const auto& data = *periodic.QuestData;
    const auto filter = data.Filter ? data.Filter : New<PeriodicQuestFilter>();
    if (data.NeedCollectPoints >= 1) name.FirstParameter = ToString(data.NeedCollectPoints);
    switch (data.PrototypeId) {
    case PeriodicQuestPrototypeId::TrainTroops: return SetTroops(*filter, /*isBought=*/false, name);
    case PeriodicQuestPrototypeId::BuyTroops: return SetTroops(*filter, /*isBought=*/true, name);
    case PeriodicQuestPrototypeId::LearnTechnologies:
        if (const auto typeId = PeriodicWrapper::GetRequiredTechnologyTypeId(periodic)) {
            name.SetBase("periodicQuest-researchTechnology-name");
            if (const auto type = StaticData::GetObjectType(*typeId)) name.FirstParameter = NameOf(type);
        }
        return;
    case PeriodicQuestPrototypeId::EffectuationQuests: return name.SetBase(QuestsTitle(periodic));
    case PeriodicQuestPrototypeId::UpgradeInventoryItem:
        if (!filter->MinItemLevel) return;
        name.FirstParameter = ToString(*filter->MinItemLevel);
        return name.SetBase(filter->MinItemTier ? HeroItemTitle(*filter->MinItemTier)
                                                : "periodicQuest-upgradeHeroItem-withMinLevel-name");
    case PeriodicQuestPrototypeId::IntelligenceMapObject:
        return name.SetBase(TargetTitle(periodic, /*isScouted=*/true));
    case PeriodicQuestPrototypeId::BattlePowerPoint: return name.SetBase(TargetTitle(periodic, /*isScouted=*/false));
    case PeriodicQuestPrototypeId::CollectResourceDynamicMine: {
        const auto types = PeriodicWrapper::GetRequiredResourceTypeIds(periodic);
        if (types.IsNullOrEmpty()) return;
        if (types.Count() > 1) return name.SetBase("periodicQuest-collectResoruceDynamicMine-manyResourcesName");
        name.SecondParameter = TextOrNone(ResourceKey(ResourceTypeId{types[0]}));
        return name.SetBase("periodicQuest-collectResoruceDynamicMine-name");
    }
    case PeriodicQuestPrototypeId::AllianceHelpResponse: return name.SetBase(HelpTitle(periodic));
    case PeriodicQuestPrototypeId::AllianceMissionRating:
    case PeriodicQuestPrototypeId::TopRating:
        if (filter->MinRatingPos) name.FirstParameter = ToString(*filter->MinRatingPos);
        return;
    case PeriodicQuestPrototypeId::UseBlackMarketItem: {
        const auto firstTier = static_cast<int32_t>(BlackMarketItemId::GeneralDropScrollTier1);
        const bool isFirstTier = filter->ApplicableItems && filter->ApplicableItems.Contains(firstTier);
        return name.SetBase(isFirstTier ? "periodicQuest-useBlackMarketItem-generalDropScrollTier1"
                                        : "periodicQuest-useBlackMarketItem-generalDropScrollTier2");
    }
    case PeriodicQuestPrototypeId::SummonGeneral:
        if (filter->GeneralRarity) name.FirstParameter = TextOrNone(RarityTitle(*filter->GeneralRarity));
        return;
    case PeriodicQuestPrototypeId::SummonOrImproveGeneral:
        if (filter->GeneralRank) name.FirstParameter = ToString(static_cast<int32_t>(*filter->GeneralRank));
        return;
    default: return;
    }
}

/// Fills in the name of a quest about robberies. The first number in the text is one of these:
/// - The minimum level of the victims.
/// - The amount of resources to rob.
/// - The number of robberies.
/// - The power points of the troops that the player must destroy.
/// After a level or an amount, the text can also contain the number of robberies.
void SetRobbery(const QuestCompletionByBattle& battle, QuestNameParameters& name) {
    const auto& level = battle.MinDemandedUserLevel;
    const auto& resources = battle.TargetResources;
    const auto& count = battle.InitialRobberyCount;
    // The text can't contain three numbers. So if the quest has all three, leave out the level.
    const bool hasAllThree = level && resources && count;
    if (level && !hasAllThree)
        name.FirstParameter = ToString(*level);
    else if (resources)
        name.FirstParameter = ToString(*resources);
    else if (count)
        name.FirstParameter = ToString(*count);
    else if (battle.TargetPowerPoints)
        name.FirstParameter = ToString(*battle.TargetPowerPoints);
    if (count && (level || resources)) name.SecondParameter = ToString(*count);
}

/// Fills in the name of a quest about raid locations. If the player must win several locations, the text contains their
/// number. Otherwise, it contains the level of the location.
void SetRaids(const QuestCompletionRaidLocation& raids, QuestNameParameters& name) {
    const auto& number = raids.InitialLocationsCount ? raids.InitialLocationsCount : raids.LocationLevel;
    name.FirstParameter = number ? ToString(*number) : String("");
}

/// Fills in the name of a quest about mines that exist only for a limited time. The text contains:
/// - If the player has to defend a mine: the resource and the time.
/// - If the player has to collect something: the amount and the resource.
/// - In all other cases: only the resource.
void SetDynamicMine(const QuestCompletionDynamicMine& mine, QuestNameParameters& name) {
    const auto nameOf = [](std::optional<ResourceTypeId> type) -> String {
        if (type == ResourceTypeId::Money) return Localized("forms-questInfo-dynamicMineType-money");
        if (type == ResourceTypeId::Uranium) return Localized("forms-questInfo-dynamicMineType-uranium");
        if (type == ResourceTypeId::Titanite) return Localized("forms-questInfo-dynamicMineType-titanite");
        return "";
    };
    switch (mine.ActionType) {
    case DynamicMineQuestActionType::CaptureAndDefend:
        name.FirstParameter = nameOf(mine.ResourceTypeId);
        if (mine.MinutesToDefend)
            name.SecondParameter = FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(*mine.MinutesToDefend),
                                                                   DateFormatModes::Full);
        return;
    case DynamicMineQuestActionType::CaptureAndCollect:
        if (mine.ResourcesToCollect) name.FirstParameter = ToString(*mine.ResourcesToCollect);
        name.SecondParameter = nameOf(mine.ResourceTypeId);
        return;
    case DynamicMineQuestActionType::FightOff: name.FirstParameter = nameOf(mine.ResourceTypeId); return;
    }
}

/// Fills in the name of a quest about buildings. The text contains the number of buildings and their level only if they
/// are greater than 1. So there are four kinds of texts, and each needs its values in a certain order:
/// - "Build a farm": the type.
/// - "Build 3 farms": the type and the number.
/// - "Build a farm of level 5": the type and the level.
/// - "Build 3 farms of level 5": the number, the type and the level.
void SetBuilding(const QuestCompletionByBuilding& building, const String& typeName, QuestNameParameters& name) {
    const auto count = ToString(building.CountRequired), level = ToString(building.Level);
    name.FirstParameter = typeName;
    if (building.CountRequired >= 2 && building.Level >= 2) {
        name.FirstParameter = count;
        name.SecondParameter = typeName;
        name.ThirdParameter = level;
    } else if (building.CountRequired >= 2) {
        name.SecondParameter = count;
    } else if (building.Level >= 2) {
        name.SecondParameter = level;
    }
}

/// Fills in the numbers and names that the quest's title contains.
void SetParameters(const UserReadGuard& user, const Quest& quest, const QuestState& state, QuestNameParameters& name) {
    if (state.Completions.IsNullOrEmpty()) return;
    const auto& goal = *state.Completions[0];  // in the code, goals are called completions
    const auto typeName = NameOf(QuestsHelper::GetRequiredSot(user, state));
    if (goal.ByBuilding) return SetBuilding(*goal.ByBuilding, typeName, name);
    if (goal.ByTechnology) {
        name.FirstParameter = typeName;
        name.SecondParameter = ToString(goal.ByTechnology->Level);
    } else if (goal.ByTroops) {
        name.FirstParameter = typeName;
        name.SecondParameter = ToString(goal.ByTroops->CountRequired);
    } else if (goal.ByTroopsTier) {
        const auto troops = RequiredSceneObjectHelper::GetRequiredSceneObject(user, state);
        if (troops) name.FirstParameter = NameOf(troops->Type());
        name.SecondParameter = ToString(goal.ByTroopsTier->Level);
    } else if (goal.ByStats) {
        name.FirstParameter = ToString(goal.ByStats->ValueRequired);
    } else if (goal.ByAbility) {
        const auto type = DragonWrapper::GetAbilityType(goal.ByAbility->AbilityId);
        if (type) name.FirstParameter = LocalizedText::TextOf(type->Name);
        name.SecondParameter = ToString(goal.ByAbility->Level);
    } else if (goal.DynamicMine) {
        SetDynamicMine(*goal.DynamicMine, name);
    } else if (goal.Periodic) {
        SetPeriodic(*goal.Periodic, name);
    } else if (quest.CategoryId == QuestCategoryId::Robbery && goal.ByBattle) {
        SetRobbery(*goal.ByBattle, name);
    } else if (quest.CategoryId == QuestCategoryId::Robbery && goal.RaidLocation) {
        SetRaids(*goal.RaidLocation, name);
    }
}

}

/// Returns the title of a quest, for example "Build 2 barracks". If `useText` is true, returns the description of the
/// quest instead. Returns "" if the text from the server has invalid placeholders.
String QuestsHelper::GetQuestTitle(const UserReadGuard& user, const Quest& quest, const QuestState& state,
                                   bool useText) {
    QuestNameParameters name{.BaseNameString = LocalizedText::TextOf(useText ? quest.Text : quest.Name)};
    SetParameters(user, quest, state, name);
    if (name.BaseNameString.IsNull()) return "";
    try {
        return Format(name.BaseNameString, name.FirstParameter, name.SecondParameter, name.ThirdParameter);
    } catch (const FormatException&) {
        return "";
    }
}

String QuestsHelper::GetQuestSteps(const Quest& quest) {
    if (!quest.TextSteps) return "";
    return String::Join("\n", quest.TextSteps.Select(&LocalizedText::TextOf).Where([](const String& step) {
        return !String::IsNullOrEmpty(step);
    }));
}

String QuestsHelper::GetQuestDeadlineTitle(bool isFinished) {
    return Localized(isFinished ? "forms-questsForm-questItem-failedTemporaryQuest-buttonText-deadLineTimeOut"
                                : "forms-questsForm-questGroup-tempQuest-leftTimeToDeadline");
}

Ref<const DailyQuestDescription> QuestsHelper::GetDailyQuest(const QuestState& state) {
    const auto& data = StaticData::Current()->DailyQuestData;
    if (!data) return nullptr;
    return data->QuestDescriptions.FirstOrDefault([&](const auto& each) {
        return each->QuestId + StaticData::DailyQuestsMinPrototypeId == state.PrototypeId;
    });
}

Ref<const SceneObjectType> QuestsHelper::GetRequiredSot(const UserReadGuard& user, const QuestState& state) {
    using Quests = QuestWrapper;
    if (const auto building = Quests::GetCompletionByBuilding(state)) return StaticData::GetObjectType(building->SotId);
    if (const auto technology = state.Find(&QuestCompletion::ByTechnology))
        return StaticData::GetObjectType(technology->SotId);
    if (const auto troops = state.Find(&QuestCompletion::ByTroops))
        return StaticData::GetObjectType(static_cast<int32_t>(troops->TroopsTypeId));
    const auto periodic = state.Find(&QuestCompletion::Periodic);
    if (!periodic || !user.PeriodicQuests().HasPeriodicQuests()) return nullptr;
    const auto technologyId = PeriodicWrapper::GetRequiredTechnologyTypeId(*periodic);
    const auto typeId = technologyId ? technologyId : PeriodicWrapper::GetRequiredTroopTypeId(*periodic);
    return typeId ? StaticData::GetObjectType(*typeId) : nullptr;
}

/// For a quest about temporary mines (`DynamicMine`), the reward depends on the level of the mine.
Ref<const UserPrize> QuestsHelper::GetQuestBonuses(const Quest& quest, const QuestState& state) {
    const auto mine = state.Find(&QuestCompletion::DynamicMine);
    // If the quest isn't about a mine, use the reward that the server has set for this player, or the default reward.
    if (!mine) return state.Bonuses ? state.Bonuses : quest.Bonuses;
    const auto data = StaticData::Current()->QuestData;
    const auto* rewards =
        data && data->DynamicMinesQuestBonus ? data->DynamicMinesQuestBonus.Find(state.PrototypeId) : nullptr;
    if (!rewards) return nullptr;
    // The rewards are sorted by the level of the mine that they require. Use the last one whose level this mine has
    // reached.
    Ref<const UserPrize> found;
    for (const auto& [level, reward] : *rewards)
        if (level <= mine->Level) found = reward;
    return found;
}

std::optional<int32_t> QuestsHelper::GetBuildingIdForDistributeUnitPoints(const UserReadGuard& user) {
    constexpr int32_t NoBuilding = -1;
    const auto tiers = user.TroopsLevels().GetTierLevels();
    if (!tiers) return {};
    for (const auto& [tierId, level] : tiers)
        if (level->UnappliedPoints >= 1)
            if (const int32_t typeId = TroopsLevelWrapper::GetUpgradeTroopsBuildingId(tierId); typeId != NoBuilding)
                return typeId;
    return {};
}

bool QuestsHelper::IsQuestCanBeSkipped(const QuestState& state) {
    if (state.Completions.IsNullOrEmpty() || state.StateId == QuestStateId::Completed) return false;
    const auto& deed = state.Completions[0]->ByClient;
    return deed && deed->Code == QuestCompletionByClientCode::Skipped;
}

bool QuestsHelper::IsQuestStateSkipped(const QuestState& state) {
    return state.HideUntil && *state.HideUntil > AppModel::ServerTime().UtcNow();
}

bool QuestsHelper::CheckAutoOpenPromotionConditions(const UserReadGuard& user) {
    return user.Experience().Level() != 1 && !user.Quests().GetStateByPrototype(FluentQuestId::BuildFarm) &&
           !user.Quests().GetStateByPrototype(FluentQuestId::BuildMine) &&
           !user.Quests().GetStateByPrototype(FluentQuestId::BuildHouse);
}

/// Some servers set no level for daily quests. The player then reads that they are still locked, but not until when.
const char* QuestsHelper::GetDailyQuestsObstacle() {
    const bool isLevelReached = AppModel::ReadUser().Experience().Level() >= Features()->DailyQuestsRequiredLevel;
    return isLevelReached ? "dailyQuests-needToConstruct-4lvlFarm" : "forms-dailyQuestsForm-lowUserLevel";
}

/// Returns how many daily quests of this kind a player can have at the same time. Higher VIP levels allow more.
int32_t QuestsHelper::GetMaxDailyQuestsByKindAndVip(DailyQuestKind kind, int32_t vipLevel) {
    const auto data = StaticData::Current()->DailyQuestData;
    const auto key = static_cast<int32_t>(kind);
    const auto extra =
        data->QuestCountBonusByVipLevel ? data->QuestCountBonusByVipLevel.GetValueOrDefault(key) : nullptr;
    return data->RefreshLimitByKind[key] + (extra && vipLevel < extra.Count() ? extra[vipLevel] : 0);
}

static constinit std::optional<DailyQuestKind> lockedDailyKind;

void QuestsHelper::LockDailyUpdating(DailyQuestKind kind) { lockedDailyKind = kind; }
void QuestsHelper::UnlockDailyUpdating() { lockedDailyKind.reset(); }
bool QuestsHelper::CheckDailyQuestsUpdatingLock(DailyQuestKind kind) { return lockedDailyKind == kind; }

}
