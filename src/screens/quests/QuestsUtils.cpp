#include "screens/quests/QuestsUtils.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceTypes.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"
#include "screens/forms/FeatureStates.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

using Target = QuestTargetType;
using PeriodicWrapper = PeriodicQuestWrapper;

bool QuestsUtils::TakeTargetBuilding(int32_t buildingTypeId) {
    auto& wanted = Hints().RecommendedQuestBuildingTypeId;
    if (wanted != buildingTypeId) return false;
    wanted.reset();
    return true;
}

/// Returns the hints for the screen that opens when the player taps the button of a quest. The hints say which control
/// the screen must highlight. They are cleared when the game restarts.
QuestHints& QuestsUtils::Hints() {
    static QuestHints hints;
    // Subscribes at the first call only, because the variable is static.
    [[maybe_unused]] static const bool isSubscribed = [] {
        AppViewModel::OnRestarting().Subscribe([] { hints = {}; }, "QuestsUtils.Reset");
        return true;
    }();
    return hints;
}

const EventNoExcept<>& QuestsUtils::OnClickTransfer() {
    static const EventNoExcept<> event{"QuestsUtils.OnClickTransfer"};
    return event;
}

/// Some quests ask the player to upgrade a group of troops, for example infantry. Returns true if the player has come
/// from such a quest about this group. The screen then marks these troops.
bool QuestsUtils::CheckTargetUnitTierToUpgrade(TroopsGroupId groupId) {
    const int32_t tappedQuest = Hints().LastTappedQuest;
    const auto mainGroup = TroopsTypeIdExtensions::ToRegular(groupId);  // for example `Infantry` for `Infantry2`
    switch (mainGroup) {
    case TroopsGroupId::Infantry: return tappedQuest == FeatureQuestId::UpgradeInfantryPrototypeId;
    case TroopsGroupId::Armoured: return tappedQuest == FeatureQuestId::UpgradeArmouredPrototypeId;
    case TroopsGroupId::Artillery: return tappedQuest == FeatureQuestId::UpgradeArtilleryPrototypeId;
    case TroopsGroupId::Aerospace: return tappedQuest == FeatureQuestId::UpgradeAerospacePrototypeId;
    default: return false;
    }
}

bool QuestsUtils::CheckUnitsToDistributePoints() {
    return Hints().LastTappedQuest == FeatureQuestId::DistributePointsPrototypeId;
}

/// Returns the type of a quest, which determines how the screens show the quest. It depends on what the quest requires.
/// `Achievement` is also the type of all quests that have no type of their own.
QuestType QuestsUtils::GetQuestType(const QuestState& state, const Quest& quest) {
    // The first quest about generals asks the player to build the generals' headquarters, so it has the type of quests
    // about buildings.
    if (quest.CategoryId == QuestCategoryId::GeneralsWizard &&
        quest.PrototypeId != GeneralsQuestId::BuildGeneralsBuildingPrototypeId)
        return QuestType::Generals;
    if (quest.CategoryId == QuestCategoryId::Robbery || state.Completions.IsNullOrEmpty())
        return QuestType::Achievement;
    const auto& goal = *state.Completions[0];  // in the code, goals are called completions
    if (goal.ByBuilding) return QuestType::ConstructionBuildings;
    if (goal.ByExternalBuilding) return QuestType::ConstructionExternalBuilding;
    if (goal.ByTechnology) return QuestType::ConstructionTechnologies;
    if (goal.ByTroops || goal.ByTroopsTier) return QuestType::ConstructionTroops;
    if (goal.RaidLocation) {
        // If the player must win several locations, the screens show the quest like an achievement.
        const bool requiresSeveral = goal.RaidLocation->InitialLocationsCount.has_value();
        return requiresSeveral ? QuestType::Achievement : QuestType::RaidAndSimpleLocations;
    }
    if (goal.ByAbility) return QuestType::Ability;
    if (goal.DynamicMine) return QuestType::DynamicMine;
    if (goal.GuaranteedReward) return QuestType::GuaranteedRewardGlobalEvent;
    return QuestType::Achievement;
}

/// Returns the place where the player can complete a quest. Covers only quests whose place can't be derived from
/// their goal, and returns nothing for all others.
static std::optional<Target> TargetOfPrototype(int32_t prototypeId) {
    switch (prototypeId) {
    case FeatureQuestId::BindAccount:
    case FluentQuestId::CreateOrvandiId:
    case FluentQuestId::CreateFacebookId: return Target::Profile;
    case FluentQuestId::DestroyMissionFutureInfestation: return Target::RadarFutureLocations;
    case FeatureQuestId::OpenAllianceCityPrototypeId:
    case FeatureQuestId::UpgradeAllianceCityPrototypeId: return Target::OpenAllianceCity;
    case FeatureQuestId::SendReinforcementToAllianceCityPrototypeId: return Target::SendAllianceCityReinforcement;
    case FeatureQuestId::AllianceActivityJoinInAlliancePrototypeId: return Target::JoinAlliance;
    case FeatureQuestId::ViralityAchievement: return Target::ViralityForm;
    case FluentQuestId::UpgradeKeepLevelTwo: return Target::UpgradeKeep;
    case FluentQuestId::JoinAlliance: return Target::Embassy;
    case FluentQuestId::LearnDefenceDepotTechnology: return Target::DefenceDepotTechnology;
    case FluentQuestId::FinishAllTutorial: return Target::TutorialQuests;
    default: return {};
    }
}
/// Returns the place where the player can complete a quest of the tutorial about generals. Returns nothing for other
/// quests.
static std::optional<Target> TargetOfGeneralsQuest(int32_t prototypeId) {
    switch (prototypeId) {
    case GeneralsQuestId::ApplyGeneralsDropScrollPrototypeId:
    case GeneralsQuestId::ApplyGeneralsXPBoostScrollPrototypeId: return Target::GeneralsScrolls;
    case GeneralsQuestId::LevelUpGeneralPrototypeId:
    case GeneralsQuestId::LevelUpGeneral20LevelPrototypeId: return Target::GeneralsMonsters;
    case GeneralsQuestId::RiseInRankGeneralPrototypeId:
    case GeneralsQuestId::RiseInRankGeneral3RankPrototypeId:
    case GeneralsQuestId::FeedGeneralPrototypeId: return Target::GeneralsCraft;
    case GeneralsQuestId::ImproveGeneralSkillPrototypeId: return Target::GeneralsSkills;
    case GeneralsQuestId::AwakenGeneralPrototypeId: return Target::GeneralsAwakening;
    case GeneralsQuestId::ActivateGeneralPrototypeId: return Target::GeneralsDislocation;
    default: return {};
    }
}
/// Returns the place where the player can complete a quest about the dragon or about upgrades of troops. Returns
/// nothing for other quests.
static std::optional<Target> TargetOfDragonOrUpgrade(int32_t prototypeId) {
    switch (prototypeId) {
    case FluentQuestId::BeatDragonMonster: return Target::DragonBattle;
    case FluentQuestId::ActivateDragon:
    case FluentQuestId::SetDragonName: return Target::DragonInfo;
    case FeatureQuestId::UpgradeInfantryPrototypeId: return Target::UpgradeUnitInfantry;
    case FeatureQuestId::UpgradeArmouredPrototypeId: return Target::UpgradeUnitArmoured;
    case FeatureQuestId::UpgradeArtilleryPrototypeId: return Target::UpgradeUnitArtillery;
    case FeatureQuestId::UpgradeAerospacePrototypeId: return Target::UpgradeUnitAerospace;
    case FeatureQuestId::DistributePointsPrototypeId: return Target::DistributeUnitPoints;
    default: return {};
    }
}

static Target TargetOfHelp(std::optional<int32_t> helpType) {
    if (!helpType) return Target::None;
    const AllianceHelpRequestTypeId type{*helpType};
    if (EmbassyNavigation::IsDevelopmentRequest(type)) return Target::AllianceDevelopmentHelp;
    return type == AllianceHelpRequestTypeId::Resources ? Target::AllianceResourcesHelp : Target::AllianceAttackHelp;
}

/// Some periodic quests ask the player to complete other quests, for example "Complete 5 daily quests". Returns the
/// screen that contains these other quests.
static Target TargetOfQuests(const QuestCompletionPeriodic& periodic) {
    if (PeriodicWrapper::GetRequiredQuestCategoryId(periodic) == static_cast<int32_t>(QuestCategoryId::Daily))
        return Target::PersonalDailyQuests;
    const auto group = PeriodicWrapper::GetRequiredQuestGroupId(periodic);
    if (!group) return Target::QuestsForm;
    return *group == static_cast<int32_t>(PeriodicQuestGroupId::Daily) ? Target::PeriodicDailyQuests
                                                                       : Target::PeriodicWeeklyQuests;
}

/// Returns the place where the player finds targets of this type to fight or to scout. If `objectType` is null, the
/// player can choose any target on the map.
static Target TargetOfBattles(std::optional<int32_t> objectType) {
    switch (TargetObjectTypeId{objectType.value_or(static_cast<int32_t>(TargetObjectTypeId::Undefined))}) {
    case TargetObjectTypeId::RaidLocation: return Target::RadarRaidLocations;
    case TargetObjectTypeId::Mine: return Target::RadarMines;
    case TargetObjectTypeId::DynamicMine: return Target::DynamicMine;
    case TargetObjectTypeId::AllianceCity: return Target::AllianceCityMap;
    default: return Target::Map;
    }
}

/// Some quests ask the player to upgrade an item of the hero, or to convert it to dust. Returns the hero's inventory if
/// it contains a suitable item. Otherwise returns the raid locations, where the player can find items. `isUpgradable`
/// is true if the item must have a next level.
static Target TargetOfItems(const UserReadGuard& user, const QuestCompletionPeriodic& periodic, bool isUpgradable) {
    const auto& filter = periodic.QuestData->Filter;
    return user.Inventory().GetInventoryItemByTierAndLevel(filter ? filter->MinItemTier : std::nullopt, isUpgradable)
               ? Target::HeroInventoryForm
               : Target::RadarRaidLocations;
}

/// Returns the place where the player can do a daily, weekly or monthly quest.
static Target TargetOfPeriodic(const UserReadGuard& user, const QuestCompletionPeriodic& periodic) {
    if (!periodic.QuestData) return Target::None;
    switch (periodic.QuestData->PrototypeId) {
    case PeriodicQuestPrototypeId::BuildBuilding: return Target::BuildingShop;
    case PeriodicQuestPrototypeId::TrainTroops:
    case PeriodicQuestPrototypeId::BuyTroops: return Target::SimpleTroop;
    case PeriodicQuestPrototypeId::LearnTechnologies: return Target::Technology;
    case PeriodicQuestPrototypeId::LearnSkills: return Target::SkillTree;
    case PeriodicQuestPrototypeId::JoinAlliance: return Target::JoinAlliance;
    case PeriodicQuestPrototypeId::WinRaidLocation:
    case PeriodicQuestPrototypeId::RaidLocationBattlePowerPoints:
    case PeriodicQuestPrototypeId::EarningExperience: return Target::RadarRaidLocations;
    case PeriodicQuestPrototypeId::RobberyResource: return Target::Map;
    case PeriodicQuestPrototypeId::TopRating: return Target::Ratings;
    case PeriodicQuestPrototypeId::ActivateVipStatus: return Target::VipStatusForm;
    case PeriodicQuestPrototypeId::CollectResourceDynamicMine: return Target::DynamicMine;
    case PeriodicQuestPrototypeId::DepositGoldMoney: return Target::Bank;
    case PeriodicQuestPrototypeId::RegisteredFriend: return Target::ViralityForm;
    case PeriodicQuestPrototypeId::AllianceMissionRating: return Target::AllianceMissionForm;
    case PeriodicQuestPrototypeId::CollectScrews: return Target::ScrewsCollection;
    case PeriodicQuestPrototypeId::ActivateDragon: return Target::DragonInfo;
    case PeriodicQuestPrototypeId::KillDragonMonster: return Target::DragonBattle;
    case PeriodicQuestPrototypeId::EarnGeneralsExperience: return Target::GeneralsMonsters;
    case PeriodicQuestPrototypeId::VictimizeGeneralForFeeding: return Target::GeneralsCraft;
    case PeriodicQuestPrototypeId::GeneralsSkillsImproved: return Target::GeneralsSkills;
    case PeriodicQuestPrototypeId::AwakeGeneral: return Target::GeneralsAwakening;
    case PeriodicQuestPrototypeId::UseBlackMarketItem:
    case PeriodicQuestPrototypeId::SummonGeneral: return Target::GeneralsScrolls;
    case PeriodicQuestPrototypeId::SummonOrImproveGeneral: return Target::GeneralsInfo;
    case PeriodicQuestPrototypeId::DismantleHeroItem: return TargetOfItems(user, periodic, /*isUpgradable=*/false);
    case PeriodicQuestPrototypeId::UpgradeInventoryItem: return TargetOfItems(user, periodic, /*isUpgradable=*/true);
    case PeriodicQuestPrototypeId::EffectuationQuests: return TargetOfQuests(periodic);
    case PeriodicQuestPrototypeId::PvpBattlePowerPoints:
    case PeriodicQuestPrototypeId::IntelligenceMapObject:
    case PeriodicQuestPrototypeId::BattlePowerPoint:
        return TargetOfBattles(PeriodicWrapper::GetRequiredTargetTypeId(periodic));
    case PeriodicQuestPrototypeId::AllianceHelpResponse:
        return TargetOfHelp(PeriodicWrapper::GetRequiredAllianceHelpTypeId(periodic));
    default: return Target::None;
    }
}

/// Returns the place where the player can do this action, or `None` if there is no such place. The server notices when
/// the player has done the action.
static Target TargetOfAction(QuestCompletionByServerCode code) {
    using enum QuestCompletionByServerCode;
    switch (code) {
    case ChangeSectorName: return Target::UserProfile;
    case ResurrectUnit: return Target::Hospital;
    case SendTradingUnitWithResources: return Target::SendResources;
    case RetrievedTroopsFromBunker:
    case SendTroopsToBunker: return Target::BunkerSendTroops;
    case CaptureMine:
    case CollectResourcesFromMine: return Target::RadarMines;
    case CollectResourcesFromLocalStorage: return Target::ResourceClicker;
    case CraftGem: return Target::CraftGem;
    case CreateAlliance: return Target::CreateAlliance;
    case UseInventoryItem:
    case UpgradeItem:
    case UnsealItem:
    case DismantleItem: return Target::HeroInventory;
    case SelectCharacter: return Target::ChangeHero;
    default: return Target::None;
    }
}

/// Returns the place where the player can do this action, or `None` if there is no such place. Only the client notices
/// such actions, for example that the player has opened a screen.
static Target TargetOfAction(QuestCompletionByClientCode code) {
    using enum QuestCompletionByClientCode;
    switch (code) {
    case OpenRatings: return Target::Ratings;
    case OpenProfile: return Target::UserProfile;
    case OpenMail:
    case OpenAdviser:
    case OpenBattleReport:
    case ReadBattleReportWithSpecialAbilities: return Target::Mail;
    case OpenHelp: return Target::Help;
    case OpenBlackMarket: return Target::BlackMarket;
    case OpenTowersMap: return Target::Map;
    default: return Target::None;
    }
}

/// Returns the place where the player can increase this statistic, or `None` if there is no such place.
static Target TargetOfStats(StatsTypeId type) {
    using enum StatsTypeId;
    switch (type) {
    case RatingTop10: return Target::Ratings;
    case TechnologiesLearning:
    case TechnologiesUpgrading: return Target::ScientificCenter;
    case InfantryTroopsTraining: return Target::UnitShopInfantry;
    case ArmouredTroopsTraining: return Target::UnitShopArmoured;
    case ArtilleryTroopsTraining: return Target::UnitShopArtillery;
    case AerospaceTroopsTraining: return Target::UnitShopAerospace;
    case AttackingTroopsTraining: return Target::UnitShop;
    case SuccessfulIntelligence:
    case SuccessfulAttack: return Target::Map;
    case CaravansSent: return Target::CaravansSent;
    case DailyQuestCompleted: return Target::PersonalDailyQuests;
    case AllianceDailyQuestCompleted: return Target::AllianceDailyQuests;
    case VipDailyQuestCompleted: return Target::VipDailyQuests;
    default: return Target::None;
    }
}

/// Returns the tab where the player can do this action with a general.
static Target TargetOfGenerals(GeneralsAction action) {
    switch (action) {
    case GeneralsAction::LevelUp:
    case GeneralsAction::RiseInRank: return Target::GeneralsCraft;
    case GeneralsAction::ImproveGeneralSkill: return Target::GeneralsSkills;
    case GeneralsAction::Awaken: return Target::GeneralsAwakening;
    }
    return Target::None;
}

/// Returns the place where the player can do a quest of the type `Achievement`, or `None` if there is no such place.
/// `completion` is the goal and can be null.
static Target TargetOfAchievement(const Ref<QuestCompletion>& completion) {
    if (!completion) return Target::None;
    if (completion->ByServer) return TargetOfAction(completion->ByServer->Code);
    if (completion->ByClient) return TargetOfAction(completion->ByClient->Code);
    if (completion->Generals) return TargetOfGenerals(completion->Generals->Action);
    if (completion->ByStats) return TargetOfStats(completion->ByStats->StatsTypeId);
    if (completion->ByDrawingOrTechnology) return Target::Technology;
    // Battles take place on the map. An order to send troops to the bunker is an exception, because the bunker is in
    // the player's base.
    if (completion->ByBattle && completion->ByBattle->OrderId != TroopsOrderId::Bunker) return Target::Map;
    if (completion->ByBlackMarketItem && !completion->ByBlackMarketItem->ItemsApproved.IsNullOrEmpty()) {
        const auto item =
            StaticData::Current()->BlackMarketData->GetType(completion->ByBlackMarketItem->ItemsApproved[0]);
        if (!item) return Target::None;
        const bool isGemChest = item->ChestData != nullptr;
        if (isGemChest) return Target::ActivateGem;
    }
    const bool requiresSkin = completion->ByFeature != nullptr;
    return requiresSkin ? Target::BlackMarketItemsMisc : Target::None;  // the black market sells skins
}

/// For some quests, the prototype id determines the place. For all others, the place depends on what the quest
/// requires.
Target QuestsUtils::GetQuestTarget(const UserReadGuard& user, bool isAchievement, const QuestState& state,
                                   const Ref<const SceneObjectType>& requiredType) {
    if (state.PrototypeId == FeatureQuestId::EnterWebVersionPrototypeId) {
        // The player completes this quest in the web version of the game, which requires a Facebook account. If no such
        // account is connected, lead the player to the profile to connect one.
        const auto social = AppModel::Settings().SocialUser();
        const bool hasFacebook = social && social->Data && !String::IsNullOrEmpty(social->Data->FacebookId);
        return hasFacebook ? Target::None : Target::Profile;
    }
    if (const auto periodic = state.Find(&QuestCompletion::Periodic)) return TargetOfPeriodic(user, *periodic);
    if (const auto target = TargetOfPrototype(state.PrototypeId)) return *target;
    const auto goal = state.Completions.IsNullOrEmpty() ? nullptr : state.Completions[0];
    if (goal) {
        if (goal->RaidLocation) return Target::RadarRaidLocations;
        if (goal->DynamicMine) return Target::DynamicMine;
        if (goal->GeneralsMonster) return Target::GeneralsMonsterOnMap;
        if (goal->ByExternalBuilding) return Target::BuildingShop;
    }
    if (const auto target = TargetOfGeneralsQuest(state.PrototypeId)) return *target;
    if (goal && goal->ByAbility) return Target::DragonAbilityInfo;
    if (const auto target = TargetOfDragonOrUpgrade(state.PrototypeId)) return *target;
    if (isAchievement) return TargetOfAchievement(goal);
    if (!requiredType) return Target::None;
    if (requiredType->IsBuilding())
        return requiredType->Id == BuildingTypeId::BuildingIdBunker ? Target::BunkerUpgrade : Target::Building;
    if (requiredType->IsTechnology()) return Target::Technology;
    if (requiredType->IsTroop()) return requiredType->TroopsInfo->IsTrap() ? Target::Traps : Target::SimpleTroop;
    return Target::None;
}

/// Returns the key of the label that names this place, for example "Go to the map".
static const char* PlaceKey(Target target) {
    switch (target) {
    case Target::Building:
    case Target::UpgradeKeep: return "controls-questActionButton-buildingQuestAction";
    case Target::BunkerSendTroops:
    case Target::BunkerUpgrade: return "controls-questActionButton-bunkerQuestAction";
    case Target::Hospital: return "controls-questActionButton-resurrectionQuestAction";
    case Target::Help: return "controls-questActionButton-openHelpQuestAction";
    case Target::Map: return "controls-questActionButton-globalMapQuestAction";
    case Target::RadarMines: return "controls-questActionButton-locationQuestAction";
    case Target::RadarRaidLocations: return "controls-questActionButton-raidLocationQuestAction";
    case Target::Ratings: return "controls-questActionButton-ratingQuestAction";
    case Target::SimpleTroop: return "controls-questActionButton-troopQuestAction";
    case Target::Technology: return "controls-questActionButton-technologyQuestAction";
    case Target::UnitShopInfantry:
    case Target::UnitShopArtillery:
    case Target::UnitShopArmoured:
    case Target::UnitShopAerospace: return "controls-questActionButton-troopsQuestAction";
    case Target::UserProfile: return "controls-questActionButton-profileQuestAction";
    case Target::ScientificCenter: return "controls-questActionButton-scientificCenterAction";
    default: return nullptr;
    }
}

String QuestsUtils::GetGoToText(Target target) {
    if (const auto* key = PlaceKey(target)) return Localized(key);
    switch (target) {
    case Target::ActivateGem:
    case Target::CraftGem: return Localized("controls-questActionButton-gemsFormAction");
    case Target::DragonAbilityInfo: return Localized("controls-questActionButton-dragonAblilityInfo");
    default: return Localized("forms-questInfo-startQuest");
    }
}

}
