#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityNotifications.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/HospitalNotifications.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/economy/ConversionJobFinishedNotification.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/heroes/GemNotifications.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/MessageNotifications.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/sector/BuildingFinishedNotification.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/notifications/RewardBanner.h"
#include "screens/profile/InventoryHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/ScreenTypes.h"

/// \file
/// Banners about constructions, research, training, the alliance and the player.

namespace vantrel {

/// Returns a banner with a text like "The laboratory has reached level 3."
static NotificationBanner ObjectText(const char* key, const Ref<SceneObject>& object) {
    if (!object) return {};
    return {.Text = Localized(key, LocalizedText::TextOf(object->Type()->Name), object->Level())};
}

/// Returns true if the player knows without a banner that the building is finished. This is the case if the player has
/// finished the construction immediately. The first two buildings in the city of the future need no banner either,
/// because the player gets them when this city is opened.
static bool IsSeenAnyway(const UserReadGuard& user, const SceneObject& building) {
    if (building.ConstructionInfo && building.ConstructionInfo->InstantFinish) return true;
    if (!building.Type()->BuildingInfo->IsFutureBuilding() || building.Level() != 1) return false;
    return building.TypeId == BuildingTypeId::FutureGate || (building.TypeId == BuildingTypeId::FuturePlasmaStorage &&
                                                             user.Sector().GetBuildingsCount(building.TypeId, 0) == 1);
}

/// Tells the player that a building is finished. Returns an empty banner if the player already knows this.
static NotificationBanner BuildingFinished(const UserReadGuard& user,
                                           const BuildingFinishedNotification& notification) {
    const auto& building = notification.Building.Get(user);
    if (!building || IsSeenAnyway(user, *building)) return {};
    auto banner = ObjectText("ui-notification-buildingCompleted", building);
    banner.Picture = Format("Pictures/Buildings/{0}Normal", building->TypeId);
    return banner;
}

static NotificationBanner TechnologyResearched(const UserReadGuard& user,
                                               const TechnologyResearchedNotification& notification) {
    const auto& technology = notification.TechnologyRef.Get(user);
    auto banner = ObjectText("ui-notification-technologyResearchCompleted", technology);
    if (technology) banner.Picture = Format("Pictures/Technologies/{0}", technology->TypeId);
    return banner;
}

static NotificationBanner InventoryText(const char* key, const Ref<SceneObject>& item) {
    auto banner = ObjectText(key, item);
    if (item) banner.Picture = InventoryHelper::GetPictureName(*item);
    return banner;
}

static NotificationBanner InventoryDestroyed(const UserReadGuard& user,
                                             const InventoryDestroyedNotification& notification) {
    return InventoryText("ui-notification-inventoryDestroyed", notification.SoRef.Get(user));
}

static NotificationBanner InventoryUpgraded(const UserReadGuard& user,
                                            const InventoryUpgradedNotification& notification) {
    return InventoryText("ui-notification-inventoryUpgraded", notification.SoRef.Get(user));
}

/// Tells the player which skill was learned, and which level it has now.
static NotificationBanner SkillResearched(const UserReadGuard& user, const SkillResearchedNotification& notification) {
    const auto& skill = notification.Skill.Get(user);
    if (!skill) return {};
    const auto type = skill->SkillType();
    return {
        .Text = Localized("ui-notification-SkillResearchCompleted", LocalizedText::TextOf(type->Name), skill->Level()),
        .Picture = Format("Pictures/Skills/{0}", static_cast<int32_t>(type->EffectTypeId))};
}

/// Returns a banner that says how many troops of an order are finished. `key` is the text for trained troops. Traps and
/// missiles are built, so they have another text.
static NotificationBanner TroopsText(const char* key, const TroopsOrder& order, int64_t count) {
    const auto type = StaticData::GetObjectType(order.TypeId);
    const bool isTrained =
        !type->TroopsInfo->IsTrap() && type->TroopsInfo->GroupId != TroopsGroupId::Missile;
    return {.Text = Localized(isTrained ? key : "ui-notification-constructionCompleted",
                              LocalizedText::TextOf(type->Name), count),
            .Picture = Format("Pictures/Troops/{0}", order.TypeId)};
}

/// Tells the player which troops have finished their training, and how many. On servers where the player must claim
/// trained troops, doesn't count the troops of the order that are still in training (`PendingCount`).
static NotificationBanner TrainingCompleted(const UserReadGuard& user,
                                            const TrainingCompletedNotification& notification) {
    const auto& order = notification.TroopsOrder.Get(user);
    if (!order) return {};
    const auto untrainedCount = TroopsFactoryWrapper::MustClaimTroops() ? order->PendingCount : 0;
    const auto count = order->TotalCount - untrainedCount;
    if (count == 0) return {};  // the player has claimed them while the banner was waiting
    return TroopsText("ui-notification-TrainingCompleted", *order, count);
}

static NotificationBanner TrainingOrderCompleted(const UserReadGuard& user,
                                                 const TrainingOrderCompletedNotification& notification) {
    const auto& order = notification.TroopsOrder.Get(user);
    if (!order) return {};
    return TroopsText("ui-notification-unitTrainingOrderCompleted", *order,
                      notification.AddedTroopsCount.value_or(order->TotalCount));
}

static NotificationBanner ExternalBuildingText(const char* key, const ExternalBuilding& building) {
    return {.Text = Localized(key, LocalizedText::TextOf(building.Type()->Name), building.ConstructionInfo->Level),
            .Picture = "Pictures/Map/Own"};
}

static NotificationBanner ExternalBuildingCompleted(const UserReadGuard&,
                                                    const ExternalBuildingCompletedNotification& notification) {
    return ExternalBuildingText(notification.Upgraded ? "ui-notification-externalBuildingUpgradeCompleted"
                                                      : "ui-notification-externalBuildingCompleted",
                                *notification.Building);
}
static NotificationBanner ExternalBuildingDeployed(const UserReadGuard&,
                                                   const ExternalBuildingDeployedNotification& notification) {
    return ExternalBuildingText("ui-notification-externalBuildingDeployed", *notification.Building);
}
static NotificationBanner ExternalBuildingInStorage(const UserReadGuard&,
                                                    const ExternalBuildingInStorageNotification& notification) {
    return ExternalBuildingText("ui-notification-externalBuildingInStorage", *notification.Building);
}
static NotificationBanner ExternalBuildingRepaired(const UserReadGuard&,
                                                   const ExternalBuildingRepairedNotification& notification) {
    return ExternalBuildingText("ui-notification-externalBuildingRepaired", *notification.Building);
}

static NotificationBanner ExternalBuildingPrizeCollected(
    const UserReadGuard& user, const ExternalBuildingPrizeCollectedNotification& notification) {
    return RewardBanner::Get(user, notification, {.Text = Localized("ui-notification-externalBuilding-prizeReceived")},
                             notification.Prize);
}

/// Confirms that the player has asked the alliance for help, or that the player's request is closed. Help with
/// constructions and research costs the helpers nothing, so it has its own texts.
static NotificationBanner AllianceHelpRequest(const UserReadGuard&,
                                              const AllianceHelpRequestNotification& notification) {
    switch (notification.TypeId) {
        using enum AllianceHelpRequestTypeId;
    case Buildings:
    case Technologies:
    case InventoryItemDismantling:
    case InventoryItemUpgrade:
    case DragonAbility:
        return {.Text = Localized(notification.IsCompleted
                                      ? "ui-notification-clanHelp-constructionHelpRequestClosed"
                                      : "ui-notification-clanHelp-constructionHelpRequestCreated"),
                .Picture = "Pictures/Places/Alliance"};
    case Reinforcement:
    case Resources:
    case AttackSector:
    case AttackTower:
    case AttackAllianceCity:
        return {.Text = Localized(notification.IsCompleted ? "ui-notification-clanHelp-helpRequestClosed"
                                                           : "ui-notification-clanHelp-helpRequestCreated"),
                .Picture = "Pictures/Places/Alliance"};
    default: return {};
    }
}

/// Each level of an alliance's achievement can give a bonus to the player, to the alliance, or to both. Returns the
/// player's bonus from the highest level whose bonus has already been received. Returns null if there is none.
static Ref<const AllianceAchievementBonusInfo> LastBonusOf(const AllianceAchievementUserInfo& achievement) {
    const auto type = achievement.Type();
    int32_t highestLevel = 0;
    for (const auto& [level, state] : achievement.LevelsInfo) {
        if (state->BonusState != AllianceAchievementBonusState::Applied || level <= highestLevel) continue;
        const auto info = type ? type->GetLevelInfo(level) : nullptr;
        if (info && info->BonusInfo && info->BonusInfo->HasUserBonus()) highestLevel = level;
    }
    return highestLevel ? type->GetLevelInfo(highestLevel)->BonusInfo : nullptr;
}

/// Shows the bonus that the player has received for an achievement of the alliance.
static NotificationBanner AllianceAchievementBonusReceived(
    const UserReadGuard& user, const AllianceAchievementBonusReceivedNotification& notification) {
    NotificationBanner banner{.Text = Localized("ui-notification-AllianceAchievementBonusReceived"),
                              .Picture = "Pictures/Places/Alliance"};
    const auto achievement = user.Stats().AllianceAchievements().FirstOrDefault(
        [&](const auto& each) { return each->TypeId == notification.AchievementTypeId; });
    if (achievement) banner.Rewards = TrophyDataFactory::Get(user, LastBonusOf(*achievement));
    return banner;
}

/// Returns a banner with this text and the player's current portrait.
static NotificationBanner MakePortraitBanner(const char* key, const UserNote& own) {
    return {.Text = Localized(key), .Picture = Format("Pictures/Portraits/{0}", AvatarHelper::GetAvatarString(own))};
}

static NotificationBanner AvatarChanged(const UserReadGuard&, const AvatarChangedNotification&) {
    const auto own = AppModel::UserNotes()[AppModel::UserId()];
    return own ? MakePortraitBanner("ui-notification-AvatarChanged", *own) : NotificationBanner();
}

static NotificationBanner CharacterChanged(const UserReadGuard&, const CharacterChangedNotification&) {
    const auto own = AppModel::UserNotes()[AppModel::UserId()];
    return own && own->CharacterTypeId ? MakePortraitBanner("ui-notification-CharacterChanged", *own)
                                       : NotificationBanner();
}

using enum FormType;

/// Registers the notifications about finished work. Each entry contains a function that creates the banner, and a set
/// of screens. While one of these screens is open, the banner isn't shown. An entry without a set uses `Forms::Common`.
static void MakeKinds() {
    using Forms = ForbiddenForms;
    static constexpr BannerRule AfterForm{.Forbidden = Forms::Full, .WaitsForForm = true};
    static const BannerKind banners[] = {
        {BuildingFinished, AfterForm},
        {TechnologyResearched, AfterForm},
        {SkillResearched, AfterForm},
        InventoryDestroyed,
        InventoryUpgraded,
        {TrainingCompleted, AfterForm},
        {TrainingOrderCompleted, AfterForm},
        BannerKind::Text<EntireTrainingOrderCompletedNotification>("ui-notification-entireTrainingOrderCompleted",
                                                                   "Pictures/Rewards/Troops", AfterForm),
        BannerKind::Text<TroopsMutatedNotification>("ui-notification-TroopsMutated", "Pictures/Rewards/Troops",
                                                    {Forms::Full - FormSet{EmitterInfoForm, SendAntigenForm}}),
        BannerKind::Text<TroopsResurrectedNotification>("ui-notification-HospitalTroopsResurrected",
                                                        "Pictures/Rewards/ReviveTime",
                                                        {Forms::Full - FormSet{BlackMarketForm, HospitalForm}}),
        BannerKind::Text<ConversionJobFinishedNotification>("ui-notification-finishConversionJob",
                                                            "Pictures/Rewards/Production"),
        BannerKind::Text<GemCraftedNotification>("popups-gems-gemUpgrade", "Pictures/Rewards/Ruby"),
        BannerKind::Text<GemActivatedNotification>("popups-gems-gemActivated", "Pictures/Rewards/Ruby"),
        BannerKind::Text<WisdomSkillActivatedNotification>("ui-notification-WisdomSkillActivated",
                                                           "Pictures/Rewards/Skill", {Forms::Light}),
        {ExternalBuildingCompleted, {Forms::Full}},
        {ExternalBuildingDeployed, {Forms::Full}},
        {ExternalBuildingInStorage, {Forms::Full}},
        {ExternalBuildingRepaired, {Forms::Full}},
        ExternalBuildingPrizeCollected,

        {AllianceHelpRequest, {Forms::Alliance}},
        BannerKind::Text<AllianceHelpRequestRespondedNotification>(
            "ui-notification-AllianceHelpRequestRespond", "Pictures/Places/Alliance",
            {.Forbidden = Forms::Alliance, .WaitsWhileBusy = true, .DisplayInterval = 15}),
        {AllianceAchievementBonusReceived, {Forms::Alliance}},
        BannerKind::Text<AllianceInvitationSentNotification>("ui-notification-AllianceInviteSent",
                                                             "Pictures/Places/Alliance", {Forms::Alliance}),
        BannerKind::Text<AllianceInvitationAcceptedNotification>("ui-notification-AllianceInvitationAccepted",
                                                                 "Pictures/Places/Alliance", {Forms::Alliance}),
        BannerKind::Text<AllianceRequestAcceptedNotification>("ui-notification-AllianceRequestAccepted",
                                                              "Pictures/Places/Alliance", {Forms::Alliance}),
        BannerKind::Text<AllianceCityTeleportedNotification>("ui-notification-succesfulCityTeleportation",
                                                             "Pictures/Map/City", {Forms::Teleport}),

        AvatarChanged,
        BannerKind::Text<NickChangedNotification>("ui-notification-NickChanged", "Pictures/Rewards/Name"),
        CharacterChanged,
    };
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
