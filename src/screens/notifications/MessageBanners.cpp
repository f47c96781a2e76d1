#include "base/Optional.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageTypeId.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/notifications/NotificationKind.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

/// \file
/// Banners about reports: battles, marches, caravans and generals.

namespace vantrel {

static String Text(const char* key) { return key ? Localized(key) : String(); }

/// Returns the battle from the report to which the notification belongs. Returns null if the player has already read
/// the report or has it open, because then no banner is needed.
template <class T>
static Ref<BattleResult> BattleOf(const UserReadGuard& user, const T& notification) {
    const auto& message = notification.MessageRef.Get(user);
    if (!message || !message->Body || message->Header->IsRead || MailHelper::IsReportOpen(message->Header->Id))
        return nullptr;
    return message->Body->BattleResult;
}

/// Returns the mine, tower or city that was attacked. Returns null for a player's base.
static Ref<const LocationNote> PlaceOf(const BattleResult& battle) {
    return AppModel::LocationNotes().GetByTargetId(battle.SectorUserId);
}

static Action<> OpenMail(MailTab tab, bool isGeneralsReport = false) {
    return [=] { AppViewModel::Forms()->Open(New<MailState>(tab, isGeneralsReport)); };
}

static Action<> OpenReport(const UserReadGuard& user, const MessageReceivedNotification& notification) {
    return [id = notification.MessageRef.Get(user)->Header->Id] { MailHelper::OpenReport(id); };
}

/// Returns the key of the text about an attack on the player or on the player's alliance. It depends on who has
/// attacked, and whether the target was a base, an outpost, a tower, a city or a mine. Returns null if there is no
/// text.
static const char* GetAttackKey(const BattleResult& battle) {
    const bool isInBase = battle.SectorUserId >= 0;  // towers, cities and mines have negative ids
    if (isInBase)
        return battle.ExternalSlotResult ? "ui-notification-externalBuildingBattleUnitArrivedToMe"
                                         : "ui-notification-BattleUnitArrivedToMe";
    const auto place = PlaceOf(battle);
    if (place && place->IsTower()) {
        const bool isAttackedByGame = battle.AttackerUserId < 0;
        return isAttackedByGame ? "ui-notification-VirizidAttacksEmitter" : "ui-notification-PlayerAttacksEmitter";
    }
    if (battle.AllianceCityInfo) return "ui-notification-PlayerAttacksClanCity";
    return place && place->IsMine() ? "ui-notification-PlayerAttacksMine" : nullptr;
}

/// Returns a text that says whether the player has won the battle. If a shield has stopped the player's troops, says
/// that they have turned back. Returns an empty text if GetAttackKey() has no text for the attacked place.
static String GetResultText(const Message& message) {
    const auto& battle = *message.Body->BattleResult;
    // Some raid locations are attacked by the game, and the player sends troops to defend them. So the player's troops
    // have fought there, although the player isn't the attacker.
    const bool hasSentTroops = MailHelper::IsAttacker(battle, AppModel::UserId()) || battle.RaidResult;
    const bool isWon = AdvisersReportsHelper::GetWonState(message) == BattleResultType::Positive;
    const auto isEmpty = [](const Ref<Troops>& losses) { return !losses || losses->IsEmpty(); };
    if (hasSentTroops && !isWon && isEmpty(battle.TroopsLosses) && isEmpty(battle.OpponentTroopsLosses))
        return Localized("ui-notification-BattleUnitStopped");
    const char* key = hasSentTroops ? "ui-notification-BattleUnitArrived" : GetAttackKey(battle);
    return key ? Localized(key, Localized(isWon ? "forms-battleResultForm-victoryTitle"
                                                : "forms-battleResultForm-defeatTitle"))
               : String();
}

static const char* GetBattlePicture(const BattleResult& battle) {
    const auto place = PlaceOf(battle);
    if (place && place->IsTower()) return "Pictures/Map/Tower";
    if (battle.RaidResult) return "Pictures/Map/Raid";
    return MailHelper::IsAttacker(battle, AppModel::UserId()) ? "Pictures/Map/MarchOwn" : "Pictures/Map/MarchHostile";
}

/// Returns the key of the text about a reconnaissance. Either the player's own scouts have sent a report, or foreign
/// scouts have spied on a place of the player, for example on a mine. Returns null if there is no text for this place.
static const char* GetIntelligenceKey(const BattleResult& battle) {
    if (battle.AttackerUserId == AppModel::UserId()) return "ui-notification-IntelligenceUnitArrived";
    if (const auto place = PlaceOf(battle)) {
        if (place->IsTower()) return "ui-notification-IntelligenceUnitArrived-tower";
        if (place->IsMine()) return "ui-notification-IntelligenceUnitArrived-mine";
        return place->IsCity() ? "ui-notification-IntelligenceUnitArrived-ClanCity" : nullptr;
    }
    return battle.ExternalSlotResult ? "ui-notification-externalBuildingIntelligenceUnitArrived"
                                     : "ui-notification-IntelligenceUnitArrivedToUser";
}

static NotificationBanner BattleMessage(const UserReadGuard& user, const BattleMessageNotification& notification) {
    const auto battle = BattleOf(user, notification);
    if (!battle) return {};
    return {.Text = GetResultText(*notification.MessageRef.Get(user)),
            .OnClick = OpenMail(MailTab::VantrelReports),
            .Picture = GetBattlePicture(*battle)};
}

/// Tells the player that scouts have arrived. A tap opens the report. Returns an empty banner if the player has already
/// read the report.
static NotificationBanner IntelligenceMessage(const UserReadGuard& user,
                                              const IntelligenceMessageNotification& notification) {
    const auto battle = BattleOf(user, notification);
    if (!battle) return {};
    return {.Text = Text(GetIntelligenceKey(*battle)),
            .OnClick = OpenReport(user, notification),
            .Picture = "Pictures/Map/MarchForeign"};
}

/// Tells the player that missiles have hit their target. A tap opens the report. Returns an empty banner if the player
/// has already read the report.
static NotificationBanner MissileStrike(const UserReadGuard& user, const MissileStrikeNotification& notification) {
    const auto battle = BattleOf(user, notification);
    if (!battle) return {};
    const bool isOwn = battle->AttackerUserId == AppModel::UserId();
    return {.Text = Text(isOwn ? "ui-notification-MissileStrikeArrived" : "ui-notification-MissileStrikeArrivedToMe"),
            .OnClick = OpenReport(user, notification),
            .Picture = "Pictures/Map/MarchHostile"};
}

/// Tells the player that reinforcements have arrived in the base or in an outpost. A tap opens the report. Returns an
/// empty banner for the player's own troops, which have a notification of their own
/// (`ReinforcementArrivedToTargetNotification`).
static NotificationBanner ReinforcementArrived(const UserReadGuard& user,
                                               const ReinforcementArrivedNotification& notification) {
    const auto& message = notification.MessageRef.Get(user);
    if (!message || message->Body->UserIdFrom == user.Id()) return {};
    return {.Text = Text(message->Body->ExternalBuildingInfo ? "ui-notification-externalBuildingReinforcementArrived"
                                                             : "ui-notification-reinforcementArrived"),
            .OnClick = OpenReport(user, notification),
            .Picture = "Pictures/Map/MarchOwn"};
}

/// Tells the player that a caravan has arrived. A tap opens the reports about trade. Returns an empty banner for
/// resources from a mine, which have a notification of their own (`MineResourcesCollectedNotification`).
static NotificationBanner ResourcesArrived(const UserReadGuard& user,
                                           const ResourcesArrivedNotification& notification) {
    const auto& message = notification.MessageRef.Get(user);
    const bool isFromMine = message && Known(message->Body->UserIdFrom) < 0;  // ids of places are negative
    if (!message || isFromMine) return {};
    const bool isOwn = message->Body->UserIdFrom == AppModel::UserId();
    return {.Text = Text(isOwn ? "ui-notification-TradingUnitArrived" : "ui-notification-TradingUnitArrivedToMe"),
            .OnClick = OpenMail(MailTab::SocialReports),
            .Picture = "Pictures/Rewards/Money"};
}

/// Tells the player that enemies or reinforcements are on their way to the base or to an outpost. A tap opens the list
/// of marches. Returns a banner without text, which isn't shown, if the troops have already arrived. Allies who gather
/// in the base for a joint attack aren't announced either.
static NotificationBanner UnitAdded(const UserReadGuard& user, const UnitAddedNotification& notification) {
    const auto unit = user.Units().GetUnit(notification.Unit->UnitId, notification.Unit->OwnerUserId);
    if (!unit || !unit->TroopsPayload || !unit->StateMovingForward) return {};
    const bool isFromOtherToPlayer = unit->OwnerUserId != user.Id() && unit->TargetUserId == user.Id();
    if (!isFromOtherToPlayer) return {};
    const bool isHelp = notification.IsReinforcement();
    const bool isForJointAttack = isHelp && unit->CooperativeAttackId;  // allies who gather in the base
    const auto openMarches = [] {
        AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    };
    NotificationBanner banner{.OnClick = openMarches,
                              .Picture = isHelp ? "Pictures/Map/MarchForeign" : "Pictures/Map/MarchHostile"};
    if (unit->TargetExternalSlotId) {
        const auto building = user.ExternalBuildings().GetBuildingBySlotId(*unit->TargetExternalSlotId);
        if (building)
            banner.Text = Localized(
                isHelp ? "ui-notification-externalBuildingReinforcement" : "ui-notification-externalBuildingAttacked",
                LocalizedText::TextOf(building->Type()->Name));
    } else if (!isForJointAttack) {
        banner.Text = Text(isHelp ? "ui-notification-reinforcement" : "ui-notification-userAttacked");
    }
    return banner;
}

/// Tells the player that the base has moved and where it is now, or that it couldn't move.
static NotificationBanner SectorTeleportation(const UserReadGuard& user,
                                              const SectorTeleportationNotification& notification) {
    const auto& message = notification.MessageRef.Get(user);
    if (!message) return {};
    if (message->Body->TypeId != MessageTypeId::TeleportationSucceeded)
        return {.Text = Text("ui-notification-UnsuccesfulTeleportation"), .Picture = "Pictures/Map/Base"};
    return {
        .Text = Localized("ui-notification-SuccesfulTeleportation", LocationsHelper::GetMapPosString(user.MapPos())),
        .Picture = "Pictures/Map/Base"};
}

static NotificationBanner GeneralMonsterAttack(const UserReadGuard&, const GeneralMonsterAttackNotification&) {
    return {.Text = Text("ui-notification-generals-monsterAttack"),
            .OnClick = OpenMail(MailTab::VantrelReports, /*isGeneralsReport=*/true),
            .Picture = "Pictures/Map/Monster"};
}

/// Returns an action that opens the generals' centre, unless it is already open.
static Action<> OpenGeneralsCenter(GeneralCenterCategory category) {
    return [category] {
        const auto form = AppViewModel::Forms()->CurrentForm();
        if (!form || form->Type() != FormType::GeneralsCenterForm)
            AppViewModel::Forms()->Open(New<GeneralsCenterState>(category));
    };
}

static NotificationBanner GeneralActivated(const UserReadGuard&, const GeneralActivatedNotification&) {
    return {.Text = Text("ui-notification-generals-activated"),
            .OnClick = OpenGeneralsCenter(GeneralCenterCategory::Dislocation),
            .Picture = "Pictures/Rewards/HeroItem"};
}

/// Tells the player that a general no longer works in the base. Either the player has withdrawn the general, or the
/// general was lost when the base was attacked.
static NotificationBanner GeneralDeactivated(const UserReadGuard& user,
                                             const GeneralDeactivatedNotification& notification) {
    // If the notification belongs to the report of a battle, the battle may have been elsewhere or without lost
    // generals. Then there is nothing to announce.
    if (notification.IsFromMessage()) {
        const auto battle = BattleOf(user, notification);
        if (!battle || battle->GeneralsLosses.IsNullOrEmpty() || battle->SectorUserId != AppModel::UserId()) return {};
    }
    return {.Text = Text("ui-notification-generals-deactivated"),
            .OnClick = OpenGeneralsCenter(GeneralCenterCategory::Dislocation),
            .Picture = "Pictures/Rewards/HeroItem"};
}

static NotificationBanner GeneralRevived(const UserReadGuard&, const GeneralRevivedNotification&) {
    return {.Text = Text("ui-notification-generals-revived"),
            .OnClick = OpenGeneralsCenter(GeneralCenterCategory::Info),
            .Picture = "Pictures/Rewards/HeroItem"};
}

using enum FormType;

/// Registers the notifications about marches and battles. Each entry contains a function that creates the banner, and a
/// set of screens. While one of these screens is open, the banner isn't shown. An entry without a set uses
/// `Forms::Common`.
static void MakeKinds() {
    using Forms = ForbiddenForms;  // `Light` contains few screens, and `Full` contains the most
    static const BannerKind banners[] = {
        {BattleMessage, {.Forbidden = Forms::Light, .WaitsWhileBusy = true, .WaitsForForm = true}},
        {IntelligenceMessage, {Forms::Light}},
        {MissileStrike, {.Forbidden = Forms::Light, .WaitsWhileBusy = true, .WaitsForForm = true}},
        {ReinforcementArrived, {Forms::Light}},
        ResourcesArrived,
        {UnitAdded, {.Forbidden = Forms::Light, .WaitsWhileBusy = true, .WaitsForForm = true}},
        {SectorTeleportation, {Forms::Teleport}},
        {GeneralMonsterAttack, {Forms::BlackMarket}},
        GeneralActivated,
        GeneralDeactivated,
        GeneralRevived,
        BannerKind::Text<GeneralEnergyRestoredNotification>("ui-notification-generals-energyRestored",
                                                            "Pictures/Rewards/Energy"),
        BannerKind::Text<GeneralFedNotification>("ui-notification-generals-expirienceGained",
                                                 "Pictures/Rewards/GeneralExperience"),
        BannerKind::Text<ReinforcementArrivedToTargetNotification>("ui-notification-ReinforcementUnitArrived",
                                                                   "Pictures/Map/MarchOwn"),
        BannerKind::Text<UnitArrivedToBunkerNotification>("ui-notification-UnitInBunker", "Pictures/Rewards/Bunker"),
        BannerKind::Text<UnitReturnedFromBunkerNotification>("ui-notification-UnitReturnedFromBunker",
                                                             "Pictures/Rewards/Bunker",
                                                             {Forms::Common - FormSet{TroopsSendingForm}}),
        BannerKind::Text<TradingUnitSentNotification>("ui-notification-tradingUnitSent", "Pictures/Stats/Load",
                                                      {Forms::Full - FormSet{SendAntigenForm}}),
        BannerKind::Text<TradingUnitReturnedNotification>("ui-notification-TradingUnitReturned", "Pictures/Stats/Load"),
        BannerKind::Text<UnitReturnedBackNotification>("ui-notification-UnitArrivedBack", "Pictures/Rewards/Troops"),
        BannerKind::Text<UnitCancelledNotification>("ui-notification-cancelUnitItemActivated",
                                                    "Pictures/Rewards/Recall", {Forms::Full}),
        BannerKind::Text<AntigenSentNotification>("ui-notification-AntigenSent", "Pictures/Map/Tower",
                                                  {Forms::Full - FormSet{EmitterInfoForm, SendAntigenForm}}),
        BannerKind::Text<MineResourcesCollectedNotification>(
            "ui-notification-MineResourcesCollected", "Pictures/Stats/Load", {Forms::Full - FormSet{SendAntigenForm}}),
    };
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
