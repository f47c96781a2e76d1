#include "screens/quests/QuestItemHelper.h"

#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Returns the key of the title above a group of quests.
static const char* TitleKey(QuestGroup group) {
    switch (group) {
    case QuestGroup::Completed: return "forms-questsForm-questGroup-completed";
    case QuestGroup::Recommended: return "forms-questsForm-questGroup-recommended";
    case QuestGroup::TimeDeadline: return "forms-questsForm-questGroup-temporary";
    case QuestGroup::Construction: return "forms-questsForm-questGroup-construction";
    case QuestGroup::Research: return "forms-questsForm-questGroup-scientific";
    case QuestGroup::Vantrel: return "forms-questsForm-questGroup-vantrel";
    case QuestGroup::Achievement: return "forms-questsForm-questGroup-achievement";
    case QuestGroup::Tutorial: return "forms-questsForm-questGroup-wizard";
    case QuestGroup::Varia: return "forms-questsForm-questGroup-varia";
    case QuestGroup::Ability: return "forms-questsForm-questGroup-ability";
    case QuestGroup::Generals: return "forms-questsForm-questGroup-generals";
    case QuestGroup::FutureTutorial: return "forms-questsForm-questGroup-futureTutorial";
    case QuestGroup::FutureBuildings: return "forms-questsForm-questGroup-futureBuildings";
    case QuestGroup::FutureConstruction: return "forms-questsForm-questGroup-futureConstruction";
    case QuestGroup::FutureSpecialAbilities: return "forms-questsForm-questGroup-futureSpecialAbilities";
    }
    return nullptr;
}

String QuestItemHelper::GetQuestGroupTitle(QuestGroup group) {
    const auto* key = TitleKey(group);
    return key ? Localized(key) : String("");
}

/// Returns the icon for a quest that belongs to an event, or null for other quests. The prototype id says what kind of
/// quest it is. The quest's category isn't enough, because it can also contain quests without an event.
static std::optional<QuestCategoryIconType> IconOfPrototype(int32_t prototypeId) {
    constexpr int32_t FirstMineEvent = 70001, LastMineEvent = 70010;
    if (prototypeId >= FirstMineEvent && prototypeId <= LastMineEvent) return QuestCategoryIconType::GlobalEventMines;
    switch (prototypeId) {
    case RobberyQuestId::RaidLocationLevel:
    case RobberyQuestId::RaidLocationTimes: return QuestCategoryIconType::GlobalEventRaidLocations;
    case RobberyQuestId::RobSpecificLevelOfPlayer:
    case RobberyQuestId::DoNRobberies:
    case RobberyQuestId::RobSpecificAmountOfResources:
    case RobberyQuestId::RobSpecificAmountOfResourcesNTimes:
    case RobberyQuestId::KillTroopsInEnemySector: return QuestCategoryIconType::GlobalEventRobbery;
    default: return {};
    }
}

/// Returns the icon for what the player must do, for example for a construction or a battle. This depends on the
/// condition `wanted`, and for some quests on the category. Returns null if no icon fits.
static std::optional<QuestCategoryIconType> IconOfCompletion(QuestCategoryId category, const QuestCompletion& wanted) {
    using enum QuestCategoryId;
    if (wanted.ByDrawingOrTechnology || wanted.ByTechnology || category == Research)
        return QuestCategoryIconType::Scientific;
    if (wanted.ByBuilding || category == Construction) return QuestCategoryIconType::Construction;
    if (wanted.ByAbility || category == DragonAbilityResearch) return QuestCategoryIconType::Ability;
    if (wanted.ByBattle) return QuestCategoryIconType::War;
    if (wanted.RaidLocation || category == Raid) return QuestCategoryIconType::Locations;
    if (wanted.ByTroops || (wanted.ByClient && wanted.ByClient->Code == QuestCompletionByClientCode::OpenBattleReport))
        return QuestCategoryIconType::Units;
    if (wanted.DynamicMine || category == DynamicMine)
        return wanted.DynamicMine && wanted.DynamicMine->ActionType == DynamicMineQuestActionType::FightOff
                   ? QuestCategoryIconType::DynamicMineFightOff
                   : QuestCategoryIconType::DynamicMineCapture;
    return {};
}

/// Returns the icon for a quest that asks for a value in the player's statistics, for example for 10 successful
/// attacks. `type` is the required statistic, or null if the quest asks for something else. Returns null if no icon
/// fits.
static std::optional<QuestCategoryIconType> IconOfAchievement(std::optional<StatsTypeId> type) {
    if (!type) return {};
    if (*type >= StatsTypeId::InfantryTroopsTraining && *type <= StatsTypeId::DefensiveTroopsTraining)
        return QuestCategoryIconType::Units;
    switch (*type) {
    case StatsTypeId::DefensiveBuildings:
    case StatsTypeId::SuccessfulIntelligence:
    case StatsTypeId::SuccessfulAttack: return QuestCategoryIconType::War;
    default: return {};
    }
}

/// Returns the icon for the category of a quest. Icons for events and for quests with a time limit have priority over
/// icons for what the quest requires.
QuestCategoryIconType QuestItemHelper::GetQuestCategoryIconType(const Quest& quest, const QuestState& state) {
    if (const auto icon = IconOfPrototype(state.PrototypeId)) return *icon;
    if (state.TimeDeadline) return QuestCategoryIconType::TimeSensitive;
    if (!state.Completions.IsNullOrEmpty())
        if (const auto icon = IconOfCompletion(quest.CategoryId, *state.Completions[0])) return *icon;
    if (quest.CategoryId == QuestCategoryId::RaidStory) return QuestCategoryIconType::RaidStory;
    if (const auto icon = IconOfAchievement(QuestWrapper::GetAchievementType(state))) return *icon;
    return quest.CategoryId == QuestCategoryId::Tutorial ? QuestCategoryIconType::Tutorial
                                                         : QuestCategoryIconType::Varia;
}

/// Returns the icon for a daily, weekly or monthly quest. It shows what the player has to do.
PeriodicQuestIcon QuestItemHelper::GetPeriodicQuestIcon(const QuestState& state) {
    using enum PeriodicQuestIcon;
    const auto completion = state.Find(&QuestCompletion::Periodic);
    const auto filter = completion && completion->QuestData ? completion->QuestData->Filter : nullptr;
    switch (PeriodicQuestPrototypeId{state.PrototypeId}) {
    case PeriodicQuestPrototypeId::BuildBuilding: return Construction;
    case PeriodicQuestPrototypeId::TrainTroops:
    case PeriodicQuestPrototypeId::BuyTroops: return Unit;
    case PeriodicQuestPrototypeId::LearnTechnologies:
    case PeriodicQuestPrototypeId::LearnSkills: return Technologies;
    case PeriodicQuestPrototypeId::DismantleHeroItem:
    case PeriodicQuestPrototypeId::UpgradeInventoryItem: return Hero;
    case PeriodicQuestPrototypeId::JoinAlliance:
    case PeriodicQuestPrototypeId::AllianceMissionRating: return ClanCity;
    case PeriodicQuestPrototypeId::WinRaidLocation:
    case PeriodicQuestPrototypeId::RaidLocationBattlePowerPoints: return PvE;
    case PeriodicQuestPrototypeId::EarningExperience: return Xp;
    case PeriodicQuestPrototypeId::PvpBattlePowerPoints:
    case PeriodicQuestPrototypeId::BattlePowerPoint: return PvP;
    case PeriodicQuestPrototypeId::IntelligenceMapObject: return Depots;
    case PeriodicQuestPrototypeId::RobberyResource:
    case PeriodicQuestPrototypeId::CollectScrews:
    case PeriodicQuestPrototypeId::CollectResourceDynamicMine: return Resources;
    case PeriodicQuestPrototypeId::AllianceHelpResponse: return Help;
    case PeriodicQuestPrototypeId::EarnGeneralsExperience: return EarnGeneralsExperience;
    case PeriodicQuestPrototypeId::VictimizeGeneralForFeeding: return VictimizeGeneralForFeeding;
    case PeriodicQuestPrototypeId::GeneralsSkillsImproved: return GeneralsSkillsImproved;
    case PeriodicQuestPrototypeId::AwakeGeneral: return AwakeGeneral;
    case PeriodicQuestPrototypeId::SummonGeneral: return SummonGeneral;
    case PeriodicQuestPrototypeId::SummonOrImproveGeneral: return GeneralsRank;
    case PeriodicQuestPrototypeId::EffectuationQuests:
        return filter && filter->QuestCategoryIds &&
                       filter->QuestCategoryIds.Contains(static_cast<int32_t>(QuestCategoryId::Periodic))
                   ? Quest
                   : Others;
    case PeriodicQuestPrototypeId::UseBlackMarketItem:
        return filter && filter->ApplicableItems &&
                       !filter->ApplicableItems.Contains(
                           static_cast<int32_t>(BlackMarketItemId::GeneralDropScrollTier1))
                   ? OpenGeneralsScrollGrade2
                   : OpenGeneralsScrollGrade1;
    default: return Others;
    }
}

std::optional<BlackMarketItemId> QuestItemHelper::GetItemTypeIdByQuestGroupId(PeriodicQuestGroupId group) {
    switch (group) {
    case PeriodicQuestGroupId::Daily: return BlackMarketItemId::CompletePeriodicQuestDS;
    case PeriodicQuestGroupId::Weekly: return BlackMarketItemId::CompletePeriodicQuestWS;
    default: return {};
    }
}

}
