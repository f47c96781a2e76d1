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
#include "model/config/TroopsGroupId.h"
#include "model/economy/ConversionJobFinishedNotification.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/GemNotifications.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/HospitalNotifications.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitNotifications.h"
#include "model/map/UnitWrapper.h"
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
#include "model/sector/BattleResult.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/sector/TrainingCompletedNotification.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TroopsTierNotifications.h"

namespace vantrel {

namespace {

using Made = Ref<BaseNotification>;

template <class T>
Made Plain(const UserReadGuard&) {
    return New<T>();
}

template <class T, int32_t ItemId>
Made OfItem(const UserReadGuard&) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(ItemId);
    return item ? Made(New<T>(item)) : nullptr;
}

template <class T>
Made OfQuest(const UserReadGuard& user) {
    const auto quests = user.Quests().OpenedStates();
    return quests.Count() > 0 ? Made(New<T>(UserRef<QuestState>(user, quests.FirstOrDefault()))) : nullptr;
}

/// Returns a reward that contains many different things.
Ref<UserPrize> MakePrize() {
    const auto prize = New<UserPrize>();
    prize->Resources = Resources::FromMoney(100)->Add(*Resources::FromGoldMoney(100));
    prize->Experience = prize->SkillPoints = 100;
    prize->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
    for (const int32_t id : {300, 328, 2040, 2500, 2700, 7000, 8000, 10002, 10020}) prize->BlackMarketItems.Add(id, 10);
    return prize;
}
template <class T>
Made OfPrize(const UserReadGuard&) {
    return New<T>(MakePrize());
}

template <class T>
Made OfExternalBuilding(const UserReadGuard& user) {
    const auto building = user.ExternalBuildings().GetAllBuildings().FirstOrDefault();
    if (!building) return nullptr;
    if constexpr (std::is_same_v<T, ExternalBuildingCompletedNotification>)
        return New<T>(building, true);
    else
        return New<T>(building);
}

template <class T>
Made OfTraining(const UserReadGuard& user) {
    const auto order = user.Troops().Factory().GetCurrentOrder(static_cast<int32_t>(TroopsGroupId::Infantry));
    return order ? Made(New<T>(UserRef<TroopsOrder>(user, order))) : nullptr;
}

template <class T>
Made OfTournament(const UserReadGuard& user) {
    const auto& tournaments = user.GlobalEvents().Tournaments();
    return tournaments.IsNullOrEmpty() ? nullptr : Made(New<T>(UserRef<QuestState>(user, tournaments[0])));
}

template <class T>
Made OfInventoryItem(const UserReadGuard& user) {
    const auto item = user.Inventory().Items().FirstOrDefault();
    return item ? Made(New<T>(UserRef(user, item))) : nullptr;
}

/// Returns the newest report of this type. For battles, only reports with one of these orders are used.
template <class T, MessageTypeId Type, TroopsOrderId... Orders>
Made OfReport(const UserReadGuard& user) {
    const auto reports = user.Messages().Repository().Messages().Where([](const auto& each) {
        if (!each->Body || each->Body->TypeId != Type) return false;
        return sizeof...(Orders) == 0 ||
               (each->Body->BattleResult && ((each->Body->BattleResult->AttackerTroopsOrder == Orders) || ...));
    });
    if (reports.Count() == 0) return nullptr;
    return New<T>(UserRef<Message>(user, reports.FindMax([](const auto& each) { return each->Body->Time; })));
}

constexpr TestNotification Tests[] = {
    {"Alliance achievement",
     [](const UserReadGuard&) -> Made {
         return New<AllianceAchievementBonusReceivedNotification>(AllianceAchievementTypeId{9});
     }},
    {"Alliance help",
     [](const UserReadGuard&) -> Made {
         return New<AllianceHelpRequestNotification>(AllianceHelpRequestTypeId::Buildings, true);
     }},
    {"Alliance help answered", &Plain<AllianceHelpRequestRespondedNotification>},
    {"Alliance city moved", &Plain<AllianceCityTeleportedNotification>},
    {"Alliance invitation accepted", &Plain<AllianceInvitationAcceptedNotification>},
    {"Alliance invitation sent", &Plain<AllianceInvitationSentNotification>},
    {"Alliance request accepted",
     &OfReport<AllianceRequestAcceptedNotification, MessageTypeId::AllianceRequestAccepted>},
    {"Alliance mission started", &Plain<AllianceMissionStartedNotification>},
    {"Antigen sent", &Plain<AntigenSentNotification>},
    {"Battle report", &OfReport<BattleMessageNotification, MessageTypeId::BattleResult, TroopsOrderId::Attack,
                                TroopsOrderId::Robbery, TroopsOrderId::Occupation>},
    {"Black-market drawing",
     [](const UserReadGuard&) -> Made { return New<BlackMarketDrawingBoughtNotification>(1086, 10); }},
    {"Black-market item", &OfItem<BlackMarketItemActivatedNotification, 205>},
    {"Black-market item bought", &Plain<BlackMarketItemBoughtNotification>},
    {"Black-market look", &Plain<BlackMarketSkinBoughtNotification>},
    {"Black-market troops",
     [](const UserReadGuard&) -> Made { return New<BlackMarketTroopsBoughtNotification>(1, 10); }},
    {"Blue light", [](const UserReadGuard&) -> Made { return New<BluelightAddedNotification>(200, 10); }},
    {"Building finished",
     [](const UserReadGuard& user) -> Made {
         const auto buildings = user.Sector().Buildings();
         return buildings.Count() > 0 ? Made(New<BuildingFinishedNotification>(UserRef(user, buildings[0]))) : nullptr;
     }},
    {"Caravan returned", &Plain<TradingUnitReturnedNotification>},
    {"Caravan sent", &Plain<TradingUnitSentNotification>},
    {"Character changed", &Plain<CharacterChangedNotification>},
    {"Conversion finished", &Plain<ConversionJobFinishedNotification>},
    {"Daily prize", &Plain<LoyaltyPrizeObtainedNotification>},
    {"Daily quest",
     [](const UserReadGuard& user) -> Made {
         const auto opened = user.Quests().OpenedStates().FirstOrDefault([&](const Ref<QuestState>& state) {
             const auto quest = user.Quests().GetQuestById(state->QuestId);
             return quest && quest->DailyQuestKind;
         });
         return opened ? Made(New<DailyQuestCompletedNotification>(
                             UserRef<QuestState>(user, opened),
                             user.Quests().GetQuestById(opened->QuestId)->DailyQuestKind))
                       : nullptr;
     }},
    {"Daily items reset", &OfItem<ResetDailyItemActivatedNotification, 10002>},
    {"Effect", &OfItem<EffectItemActivatedNotification, 11507>},
    {"Effect over", &OfItem<EffectExpiredNotification, 11712>},
    {"Experience of troops", &OfReport<TroopsTierExperienceGainedNotification, MessageTypeId::BattleResult>},
    {"External building", &OfExternalBuilding<ExternalBuildingCompletedNotification>},
    {"External building placed", &OfExternalBuilding<ExternalBuildingDeployedNotification>},
    {"External building repaired", &OfExternalBuilding<ExternalBuildingRepairedNotification>},
    {"External building stored", &OfExternalBuilding<ExternalBuildingInStorageNotification>},
    {"External building's prize", &OfPrize<ExternalBuildingPrizeCollectedNotification>},
    {"Friend reached his level",
     [](const UserReadGuard&) -> Made {
         return New<ViralityRewardReceivedNotification>(AchievementTypeId::FriendsReached15);
     }},
    {"Gem activated", &Plain<GemActivatedNotification>},
    {"Gem made", &Plain<GemCraftedNotification>},
    {"Gem chest", &OfItem<GemChestActivatedNotification, 400>},
    {"General activated", &Plain<GeneralActivatedNotification>},
    {"General deactivated", &Plain<GeneralDeactivatedNotification>},
    {"General fed", &Plain<GeneralFedNotification>},
    {"General revived", &Plain<GeneralRevivedNotification>},
    {"Generals' energy", &Plain<GeneralEnergyRestoredNotification>},
    {"Gift of an offer",
     [](const UserReadGuard& user) -> Made {
         const auto offer = user.Promotions().GetPromotions().FirstOrDefault();
         return offer ? Made(New<PromoGiftRewardReceivedNotification>(UserRef<UserPromotionOffer>(user, offer)))
                      : nullptr;
     }},
    {"Gift sent", &Plain<FreeGiftSentNotification>},
    {"Hero's item improved", &OfInventoryItem<InventoryUpgradedNotification>},
    {"Hero's item taken apart", &OfInventoryItem<InventoryDestroyedNotification>},
    {"Intelligence",
     &OfReport<IntelligenceMessageNotification, MessageTypeId::BattleResult, TroopsOrderId::Intelligence>},
    {"Mine emptied", &Plain<MineResourcesCollectedNotification>},
    {"Missile", &OfReport<MissileStrikeNotification, MessageTypeId::BattleResult, TroopsOrderId::MissileStrike>},
    {"Monster",
     &OfReport<GeneralMonsterAttackNotification, MessageTypeId::BattleResult, TroopsOrderId::GeneralMonsterAttack>},
    {"Name changed", &Plain<NickChangedNotification>},
    {"Periodic quest", &OfQuest<PeriodicQuestCompletedNotification>},
    {"Portrait changed", &Plain<AvatarChangedNotification>},
    {"Quest award",
     [](const UserReadGuard& user) -> Made {
         const auto quest = user.Quests().OpenedStates().FirstOrDefault();
         return quest
                    ? Made(New<QuestAwardReceivedNotification>(UserRef<QuestState>(user, quest), nullptr, RewardRoom()))
                    : nullptr;
     }},
    {"Quest completed", &OfQuest<QuestCompletedNotification>},
    {"Raid story", &OfQuest<RaidStoryCompletedNotification>},
    {"Reinforcement arrived", &OfReport<ReinforcementArrivedNotification, MessageTypeId::ReinforcmentArrived>},
    {"Reinforcement at its target", &Plain<ReinforcementArrivedToTargetNotification>},
    {"Resources arrived", &OfReport<ResourcesArrivedNotification, MessageTypeId::ResourcesArrived>},
    {"Resource item", &OfItem<ResourceItemActivatedNotification, 205>},
    {"Retention pack",
     [](const UserReadGuard& user) -> Made {
         const auto offer = user.Promotions().GetRetentionPromotions().FirstOrDefault();
         return offer ? Made(New<RetentionPackRewardReceivedNotification>(UserRef<UserPromotionOffer>(user, offer)))
                      : nullptr;
     }},
    {"Session chest", &OfPrize<SessionChestReceivedNotification>},
    {"Skill",
     [](const UserReadGuard& user) -> Made {
         const auto skill = user.Skills().Get().FirstOrDefault();
         return skill ? Made(New<SkillResearchedNotification>(UserRef<Skill>(user, skill))) : nullptr;
     }},
    {"Static bonus", &OfItem<StaticBonusActivatedNotification, 2600>},
    {"Static bonus received",
     [](const UserReadGuard&) -> Made { return New<StaticBonusItemReceivedNotification>(BlackMarketItemId{2600}); }},
    {"Subscription gift", &OfPrize<SubscriptionGiftReceivedNotification>},
    {"Technology",
     [](const UserReadGuard& user) -> Made {
         const auto technology = user.Technologies().Get().FirstOrDefault();
         return technology ? Made(New<TechnologyResearchedNotification>(UserRef<SceneObject>(user, technology)))
                           : nullptr;
     }},
    {"Teleportation", &OfReport<SectorTeleportationNotification, MessageTypeId::TeleportationSucceeded>},
    {"Tournament", &OfTournament<TournamentCompletedNotification>},
    {"Tournament's multiplier", &OfTournament<TournamentBonusCoeffChangedNotification>},
    {"Training", &OfTraining<TrainingCompletedNotification>},
    {"Training of an order", &OfTraining<TrainingOrderCompletedNotification>},
    {"Training of all", &Plain<EntireTrainingOrderCompletedNotification>},
    {"Troops' tier", [](const UserReadGuard&) -> Made { return New<TroopsTierUpgradeFinishedNotification>(14); }},
    {"Troops mutated", &Plain<TroopsMutatedNotification>},
    {"Troops resurrected", &Plain<TroopsResurrectedNotification>},
    {"Unit added",
     [](const UserReadGuard& user) -> Made {
         const auto unit = user.Units().Get().FirstOrDefault();
         return unit ? Made(New<UnitAddedNotification>(unit)) : nullptr;
     }},
    {"Unit called back", &Plain<UnitCanceledNotification>},
    {"Unit in the bunker", &Plain<UnitArrivedToBunkerNotification>},
    {"Unit out of the bunker", &Plain<UnitReturnedFromBunkerNotification>},
    {"Unit returned", &Plain<UnitReturnedBackNotification>},
    {"VIP time", &OfItem<VipActivatorActivatedNotification, 502>},
    {"Wisdom", [](const UserReadGuard&) -> Made { return New<WisdomSkillActivatedNotification>(1); }},
};
}

std::span<const TestNotification> TestNotification::All() { return Tests; }

}
