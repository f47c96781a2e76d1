#include "screens/development/TestNotifications.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceCityNotifications.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceTypes.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/GemNotifications.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/HospitalNotifications.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/map/UnitNotifications.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/RemoveBlueLightBonusCmd.h"
#include "model/messages/GiftNotifications.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AchievementType.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/BuildingFinishedNotification.h"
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

/// The newest report of that type.
template <class T, MessageTypeId Type>
Made OfReport(const UserReadGuard& user) {
    const auto reports = user.Messages().Repository().Messages().Where([](const auto& each) {
        return each->Body && each->Body->TypeId == Type;
    });
    if (reports.Count() == 0) return nullptr;
    return New<T>(UserRef<Message>(user, reports.FindMax([](const auto& each) { return each->Body->Time; })));
}

constexpr TestNotification Tests[] = {
    {"Alliance achievement", [](const UserReadGuard&) -> Made {
         return New<AllianceAchievementBonusReceivedNotification>(AllianceAchievementTypeId{9});
     }},
    {"Alliance help", [](const UserReadGuard&) -> Made {
         return New<AllianceHelpRequestNotification>(AllianceHelpRequestTypeId::Buildings, true);
     }},
    {"Alliance city moved", &Plain<AllianceCityTeleportedNotification>},
    {"Alliance invitation sent", &Plain<AllianceInvitationSentNotification>},
    {"Alliance mission started", &Plain<AllianceMissionStartedNotification>},
    {"Battle report", &OfReport<BattleMessageNotification, MessageTypeId::BattleResult>},
    {"Black-market drawing", [](const UserReadGuard&) -> Made { return New<BlackMarketDrawingBoughtNotification>(1086, 10); }},
    {"Black-market item", &OfItem<BlackMarketItemActivatedNotification, 205>},
    {"Black-market troops", [](const UserReadGuard&) -> Made { return New<BlackMarketTroopsBoughtNotification>(1, 10); }},
    {"Blue light", [](const UserReadGuard&) -> Made { return New<BluelightAddedNotification>(200, 10); }},
    {"Building finished", [](const UserReadGuard& user) -> Made {
         const auto buildings = user.Sector().Buildings();
         return buildings.Count() > 0 ? Made(New<BuildingFinishedNotification>(UserRef(user, buildings[0]))) : nullptr;
     }},
    {"Daily items reset", &OfItem<ResetDailyItemActivatedNotification, 10002>},
    {"Effect", &OfItem<EffectItemActivatedNotification, 11507>},
    {"Effect over", &OfItem<EffectExpiredNotification, 11712>},
    {"Friend reached his level", [](const UserReadGuard&) -> Made {
         return New<ViralityRewardReceivedNotification>(AchievementTypeId::FriendsReached15);
     }},
    {"Gem activated", &Plain<GemActivatedNotification>},
    {"Gem made", &Plain<GemCraftedNotification>},
    {"Gem chest", &OfItem<GemChestActivatedNotification, 400>},
    {"General activated", &Plain<GeneralActivatedNotification>},
    {"General fed", &Plain<GeneralFedNotification>},
    {"General revived", &Plain<GeneralRevivedNotification>},
    {"Generals' energy", &Plain<GeneralEnergyRestoredNotification>},
    {"Name changed", &Plain<NickChangedNotification>},
    {"Portrait changed", &Plain<AvatarChangedNotification>},
    {"Quest completed", &OfQuest<QuestCompletedNotification>},
    {"Reinforcement arrived", &OfReport<ReinforcementArrivedNotification, MessageTypeId::ReinforcmentArrived>},
    {"Resources arrived", &OfReport<ResourcesArrivedNotification, MessageTypeId::ResourcesArrived>},
    {"Resource item", &OfItem<ResourceItemActivatedNotification, 205>},
    {"Static bonus", &OfItem<StaticBonusActivatedNotification, 2600>},
    {"Static bonus received", [](const UserReadGuard&) -> Made {
         return New<StaticBonusItemReceivedNotification>(BlackMarketItemId{2600});
     }},
    {"Teleportation", &OfReport<SectorTeleportationNotification, MessageTypeId::TeleportationSucceeded>},
    {"Troops' tier", [](const UserReadGuard&) -> Made { return New<TroopsTierUpgradeFinishedNotification>(14); }},
    {"Troops resurrected", &Plain<TroopsResurrectedNotification>},
    {"Unit returned", &Plain<UnitReturnedBackNotification>},
};

}

std::span<const TestNotification> TestNotification::All() { return Tests; }

}
