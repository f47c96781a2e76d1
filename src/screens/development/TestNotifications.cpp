#include "screens/development/TestNotifications.h"

#include <type_traits>

#include "core/AppModel.h"
#include "model/alliance/AllianceCityNotifications.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceTypes.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/army/TroopsGroupId.h"
#include "model/economy/ConversionJobFinishedNotification.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/GemNotifications.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/army/HospitalNotifications.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/PromotionCommands.h"
#include "model/market/RemoveBlueLightBonusCmd.h"
#include "model/market/SessionChestCommands.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/GiftNotifications.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AchievementType.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/army/BattleResult.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/TroopsTierNotifications.h"

namespace vantrel {

namespace {

using Notification = Ref<BaseNotification>;

template <class T>
Notification MakePlain(const UserReadGuard&) {
    return New<T>();
}

template <class T, int32_t ItemId>
Notification MakeForItem(const UserReadGuard&) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(ItemId);
    return item ? Notification(New<T>(item)) : nullptr;
}

template <class T>
Notification MakeForQuest(const UserReadGuard& user) {
    const auto quests = user.Quests().OpenedStates();
    return quests.Count() > 0 ? Notification(New<T>(UserRef<QuestState>(user, quests.FirstOrDefault()))) : nullptr;
}

/// Returns a reward with many kinds of content, to test how notifications show them.
Ref<UserPrize> MakePrize() {
    const auto prize = New<UserPrize>();
    prize->Resources = Resources::FromMoney(100)->Add(*Resources::FromGoldMoney(100));
    prize->Experience = prize->SkillPoints = 100;
    prize->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
    // The items are of different kinds, so the notification shows all sorts of pictures.
    for (const int32_t id : {300, 328, 2040, 2500, 2700, 7000, 8000, 10002, 10020}) prize->BlackMarketItems.Add(id, 10);
    return prize;
}
template <class T>
Notification MakeForPrize(const UserReadGuard&) {
    return New<T>(MakePrize());
}

/// Returns a notification about the player's first outpost, or null if the player has none. Outposts are called
/// external buildings in the code.
template <class T>
Notification MakeForExternalBuilding(const UserReadGuard& user) {
    const auto building = user.ExternalBuildings().GetAllBuildings().FirstOrDefault();
    if (!building) return nullptr;
    if constexpr (std::is_same_v<T, ExternalBuildingCompletedNotification>)
        return New<T>(building, /*upgraded=*/true);
    else
        return New<T>(building);
}

template <class T>
Notification MakeForTraining(const UserReadGuard& user) {
    const auto order = user.Troops().Factory().GetCurrentOrder(static_cast<int32_t>(TroopsGroupId::Infantry));
    return order ? Notification(New<T>(UserRef<TroopsOrder>(user, order))) : nullptr;
}

template <class T>
Notification MakeForTournament(const UserReadGuard& user) {
    const auto& tournaments = user.GlobalEvents().Tournaments();
    return tournaments.IsNullOrEmpty() ? nullptr : Notification(New<T>(UserRef<QuestState>(user, tournaments[0])));
}

template <class T>
Notification MakeForInventoryItem(const UserReadGuard& user) {
    const auto item = user.Inventory().Items().FirstOrDefault();
    return item ? Notification(New<T>(UserRef(user, item))) : nullptr;
}

/// Returns the notification about the newest report of this type, or null if there is no such report. `Orders` can
/// limit the search to battles in which the attacking troops had one of these orders, for example
/// `TroopsOrderId::Robbery`.
template <class T, MessageTypeId Type, TroopsOrderId... Orders>
Notification MakeForReport(const UserReadGuard& user) {
    const auto reports = user.Messages().Repository().Messages().Where([](const auto& each) {
        if (!each->Body || each->Body->TypeId != Type) return false;
        if (sizeof...(Orders) == 0) return true;
        const auto& battle = each->Body->BattleResult;
        return battle && ((battle->AttackerTroopsOrder == Orders) || ...);
    });
    if (reports.Count() == 0) return nullptr;
    return New<T>(UserRef<Message>(user, reports.FindMax([](const auto& each) { return each->Body->Time; })));
}

constexpr TestNotification Tests[] = {
    {"Alliance achievement",
     [](const UserReadGuard&) -> Notification {
         return New<AllianceAchievementBonusReceivedNotification>(AllianceAchievementTypeId{9});
     }},
    {"Alliance help",
     [](const UserReadGuard&) -> Notification {
         return New<AllianceHelpRequestNotification>(AllianceHelpRequestTypeId::Buildings, /*isCompleted=*/true);
     }},
    {"Alliance help answered", &MakePlain<AllianceHelpRequestRespondedNotification>},
    {"Alliance city moved", &MakePlain<AllianceCityTeleportedNotification>},
    {"Alliance invitation accepted", &MakePlain<AllianceInvitationAcceptedNotification>},
    {"Alliance invitation sent", &MakePlain<AllianceInvitationSentNotification>},
    {"Alliance request accepted",
     &MakeForReport<AllianceRequestAcceptedNotification, MessageTypeId::AllianceRequestAccepted>},
    {"Alliance mission started", &MakePlain<AllianceMissionStartedNotification>},
    {"Antigen sent", &MakePlain<AntigenSentNotification>},
    {"Battle report", &MakeForReport<BattleMessageNotification, MessageTypeId::BattleResult, TroopsOrderId::Attack,
                                     TroopsOrderId::Robbery, TroopsOrderId::Occupation>},
    {"Black-market drawing",
     [](const UserReadGuard&) -> Notification { return New<BlackMarketDrawingBoughtNotification>(1086, 10); }},
    {"Black-market item", &MakeForItem<BlackMarketItemActivatedNotification, 205>},
    {"Black-market item bought", &MakePlain<BlackMarketItemBoughtNotification>},
    {"Black-market look", &MakePlain<BlackMarketSkinBoughtNotification>},
    {"Black-market troops",
     [](const UserReadGuard&) -> Notification { return New<BlackMarketTroopsBoughtNotification>(1, 10); }},
    {"Blue light", [](const UserReadGuard&) -> Notification { return New<BluelightAddedNotification>(200, 10); }},
    {"Building finished",
     [](const UserReadGuard& user) -> Notification {
         const auto buildings = user.Sector().Buildings();
         return buildings.Count() > 0 ? Notification(New<BuildingFinishedNotification>(UserRef(user, buildings[0])))
                                      : nullptr;
     }},
    {"Caravan returned", &MakePlain<TradingUnitReturnedNotification>},
    {"Caravan sent", &MakePlain<TradingUnitSentNotification>},
    {"Character changed", &MakePlain<CharacterChangedNotification>},
    {"Conversion finished", &MakePlain<ConversionJobFinishedNotification>},
    {"Daily prize", &MakePlain<LoyaltyPrizeObtainedNotification>},
    {"Daily quest",
     [](const UserReadGuard& user) -> Notification {
         const auto opened = user.Quests().OpenedStates().FirstOrDefault([&](const Ref<QuestState>& state) {
             const auto quest = user.Quests().GetQuestById(state->QuestId);
             return quest && quest->DailyQuestKind;
         });
         return opened ? Notification(New<DailyQuestCompletedNotification>(
                             UserRef<QuestState>(user, opened),
                             user.Quests().GetQuestById(opened->QuestId)->DailyQuestKind))
                       : nullptr;
     }},
    {"Daily items reset", &MakeForItem<ResetDailyItemActivatedNotification, 10002>},
    {"Effect", &MakeForItem<EffectItemActivatedNotification, 11507>},
    {"Effect over", &MakeForItem<EffectExpiredNotification, 11712>},
    {"Experience of troops", &MakeForReport<TroopsTierExperienceGainedNotification, MessageTypeId::BattleResult>},
    {"External building", &MakeForExternalBuilding<ExternalBuildingCompletedNotification>},
    {"External building placed", &MakeForExternalBuilding<ExternalBuildingDeployedNotification>},
    {"External building repaired", &MakeForExternalBuilding<ExternalBuildingRepairedNotification>},
    {"External building stored", &MakeForExternalBuilding<ExternalBuildingInStorageNotification>},
    {"External building's prize", &MakeForPrize<ExternalBuildingPrizeCollectedNotification>},
    {"Friend reached his level",
     [](const UserReadGuard&) -> Notification {
         return New<ViralityRewardReceivedNotification>(AchievementTypeId::FriendsReached15);
     }},
    {"Gem activated", &MakePlain<GemActivatedNotification>},
    {"Gem made", &MakePlain<GemCraftedNotification>},
    {"Gem chest", &MakeForItem<GemChestActivatedNotification, 400>},
    {"General activated", &MakePlain<GeneralActivatedNotification>},
    {"General deactivated", &MakePlain<GeneralDeactivatedNotification>},
    {"General fed", &MakePlain<GeneralFedNotification>},
    {"General revived", &MakePlain<GeneralRevivedNotification>},
    {"Generals' energy", &MakePlain<GeneralEnergyRestoredNotification>},
    {"Gift of an offer",
     [](const UserReadGuard& user) -> Notification {
         const auto offer = user.Promotions().GetPromotions().FirstOrDefault();
         return offer ? Notification(New<PromoGiftRewardReceivedNotification>(UserRef<UserPromotionOffer>(user, offer)))
                      : nullptr;
     }},
    {"Gift sent", &MakePlain<FreeGiftSentNotification>},
    {"Hero's item improved", &MakeForInventoryItem<InventoryUpgradedNotification>},
    {"Hero's item taken apart", &MakeForInventoryItem<InventoryDestroyedNotification>},
    {"Intelligence",
     &MakeForReport<IntelligenceMessageNotification, MessageTypeId::BattleResult, TroopsOrderId::Intelligence>},
    {"Mine emptied", &MakePlain<MineResourcesCollectedNotification>},
    {"Missile", &MakeForReport<MissileStrikeNotification, MessageTypeId::BattleResult, TroopsOrderId::MissileStrike>},
    {"Monster", &MakeForReport<GeneralMonsterAttackNotification, MessageTypeId::BattleResult,
                               TroopsOrderId::GeneralMonsterAttack>},
    {"Name changed", &MakePlain<NickChangedNotification>},
    {"Periodic quest", &MakeForQuest<PeriodicQuestCompletedNotification>},
    {"Portrait changed", &MakePlain<AvatarChangedNotification>},
    {"Quest award",
     [](const UserReadGuard& user) -> Notification {
         const auto quest = user.Quests().OpenedStates().FirstOrDefault();
         return quest ? Notification(New<QuestAwardReceivedNotification>(UserRef<QuestState>(user, quest), nullptr,
                                                                         RewardRoom()))
                      : nullptr;
     }},
    {"Quest completed", &MakeForQuest<QuestCompletedNotification>},
    {"Raid story", &MakeForQuest<RaidStoryCompletedNotification>},
    {"Reinforcement arrived", &MakeForReport<ReinforcementArrivedNotification, MessageTypeId::ReinforcementArrived>},
    {"Reinforcement at its target", &MakePlain<ReinforcementArrivedToTargetNotification>},
    {"Resources arrived", &MakeForReport<ResourcesArrivedNotification, MessageTypeId::ResourcesArrived>},
    {"Resource item", &MakeForItem<ResourceItemActivatedNotification, 205>},
    {"Retention pack",
     [](const UserReadGuard& user) -> Notification {
         const auto offer = user.Promotions().GetRetentionPromotions().FirstOrDefault();
         return offer ? Notification(
                            New<RetentionPackRewardReceivedNotification>(UserRef<UserPromotionOffer>(user, offer)))
                      : nullptr;
     }},
    {"Session chest", &MakeForPrize<SessionChestReceivedNotification>},
    {"Skill",
     [](const UserReadGuard& user) -> Notification {
         const auto skill = user.Skills().Get().FirstOrDefault();
         return skill ? Notification(New<SkillResearchedNotification>(UserRef<Skill>(user, skill))) : nullptr;
     }},
    {"Static bonus", &MakeForItem<StaticBonusActivatedNotification, 2600>},
    {"Static bonus received",
     [](const UserReadGuard&) -> Notification {
         return New<StaticBonusItemReceivedNotification>(BlackMarketItemId{2600});
     }},
    {"Subscription gift", &MakeForPrize<SubscriptionGiftReceivedNotification>},
    {"Technology",
     [](const UserReadGuard& user) -> Notification {
         const auto technology = user.Technologies().Get().FirstOrDefault();
         return technology ? Notification(New<TechnologyResearchedNotification>(UserRef<SceneObject>(user, technology)))
                           : nullptr;
     }},
    {"Teleportation", &MakeForReport<SectorTeleportationNotification, MessageTypeId::TeleportationSucceeded>},
    {"Tournament", &MakeForTournament<TournamentCompletedNotification>},
    {"Tournament's multiplier", &MakeForTournament<TournamentBonusFactorChangedNotification>},
    {"Training", &MakeForTraining<TrainingCompletedNotification>},
    {"Training of an order", &MakeForTraining<TrainingOrderCompletedNotification>},
    {"Training of all", &MakePlain<EntireTrainingOrderCompletedNotification>},
    {"Troops' tier",
     [](const UserReadGuard&) -> Notification { return New<TroopsTierUpgradeFinishedNotification>(14); }},
    {"Troops mutated", &MakePlain<TroopsMutatedNotification>},
    {"Troops resurrected", &MakePlain<TroopsResurrectedNotification>},
    {"Unit added",
     [](const UserReadGuard& user) -> Notification {
         const auto unit = user.Units().Get().FirstOrDefault();
         return unit ? Notification(New<UnitAddedNotification>(unit)) : nullptr;
     }},
    {"Unit called back", &MakePlain<UnitCancelledNotification>},
    {"Unit in the bunker", &MakePlain<UnitArrivedToBunkerNotification>},
    {"Unit out of the bunker", &MakePlain<UnitReturnedFromBunkerNotification>},
    {"Unit returned", &MakePlain<UnitReturnedBackNotification>},
    {"VIP time", &MakeForItem<VipActivatorActivatedNotification, 502>},
    {"Wisdom", [](const UserReadGuard&) -> Notification { return New<WisdomSkillActivatedNotification>(1); }},
};
}

std::span<const TestNotification> TestNotification::All() { return Tests; }

}
