#include "screens/troops/sending/TroopsDispatch.h"

#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/MapPos.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/PopupQueue.h"
#include "screens/troops/TroopsLocalizationHelper.h"

namespace vantrel {

static Ref<Troops> NullIfEmpty(const Ref<Troops>& troops) { return troops && !troops->IsEmpty() ? troops : nullptr; }

TroopsDispatch::TroopsDispatch(const TroopsSendingState& chosen)
    : Settings(chosen.FilterSettings),
      TroopsPayload(chosen.SelectedSectorTroopsPayload->ShallowCopy()),
      BunkerTroops(NullIfEmpty(chosen.SelectedBunkerTroops)),
      _isFromUserContacts(chosen.FromUserContacts) {}

bool TroopsDispatch::MixesMissiles(const Ref<vantrel::TroopsPayload>& payload) {
    if (!payload || payload->Order != TroopsOrderId::MissileStrike || !payload->Troops) return false;
    const auto types = payload->Troops->CountByType.Keys();
    return types.Any(&TroopsTypeIdExtensions::IsMissileUnit) && types.Any(&TroopsTypeIdExtensions::IsHiddenMissileUnit);
}

/// Returns true if a general would fight without any troops. If the general joins a joint attack, the troops that the
/// player has already sent to this attack count too. `bunkerTroops` is null if the player has selected none.
static bool IsGeneralAlone(const TroopsFilterSettings& settings, const TroopsPayload& payload,
                           const Ref<Troops>& bunkerTroops) {
    const bool willFight = payload.Order != TroopsOrderId::Return && payload.Order != TroopsOrderId::Bunker;
    if (!payload.HasGenerals() || !willFight) return false;
    const bool hasTroops = (payload.Troops && payload.Troops->Capacity() > 0) || bunkerTroops;
    if (hasTroops) return false;
    if (!settings.CooperativeAttackId) return true;
    return !AppModel::ReadUser().Units().Get().Any(UnitIs::ThisUser && UnitIs::Troops && UnitIs::InTargetSector &&
                                                   UnitIs::WithTarget(*settings.TargetId) &&
                                                   UnitIs::InCooperativeAttack(settings.CooperativeAttackId));
}

/// Asks one question after the other. These are the risks:
/// - The player loses a shield by attacking or scouting others.
/// - The target is protected by a shield.
/// - Ordinary missiles reveal the hidden missiles in the same strike.
/// - A general fights without troops.
void TroopsDispatch::Confirm(Action<> send) const {
    const auto settings = Settings;
    const auto payload = TroopsPayload;
    const auto bunkerTroops = BunkerTroops;
    const auto order = payload->Order;
    const auto ownShield = ShieldHelper::GetActiveShield(AppModel::ReadUser());
    const bool isRaid = settings.MapObjTypeId == MapObjectTypeId::RaidLocation;
    const bool isRecon = order == TroopsOrderId::Intelligence;
    // Troops that join a joint attack first go to the member who has started it, so `TargetId` is this member and not
    // the enemy. Don't ask about shields then. `ConfirmJointAttack` has already asked the member who started the
    // attack.
    const bool joinsAttack = settings.CooperativeAttackId.has_value();
    const bool isToOtherPlayer = settings.TargetId != AppModel::UserId() && !settings.ExternalSlotId;
    const auto hasTargetShield = [=](EffectTypeId shield) {
        return isToOtherPlayer && !isRaid && ShieldHelper::IsUnderShield(*settings.TargetId, shield);
    };

    const auto losesOwnShield = [=] {
        return ownShield == EffectTypeId::UserFullProtection && !joinsAttack &&
               ShieldHelper::IsAggressiveOrder(order, isRaid);
    };
    const auto losesOwnScoutShield = [=] { return ownShield == EffectTypeId::UserProtectionIntelligence && isRecon; };
    const auto meetsShield = [=] {
        return !joinsAttack && (ShieldHelper::IsAggressiveOrder(order) || isRecon) &&
               hasTargetShield(EffectTypeId::UserFullProtection);
    };
    const auto doMissilesMeetShield = [=] {
        return order == TroopsOrderId::MissileStrike && hasTargetShield(EffectTypeId::UserFullProtection);
    };
    const auto warnsTarget = [=] { return isToOtherPlayer && MixesMissiles(payload); };
    const auto doScoutsMeetShield = [=] {
        return isRecon && hasTargetShield(EffectTypeId::UserProtectionIntelligence);
    };
    const auto isGeneralAlone = [=] { return IsGeneralAlone(settings, *payload, bunkerTroops); };
    New<AlertSequence>(
        std::move(send),
        std::vector<AlertSequence::AlertCheck>{
            {losesOwnShield, "controls-alertPopup-canLosefullProtection"},
            {losesOwnScoutShield, "controls-alertPopup-canLosefullProtection"},
            {meetsShield, "controls-alertPopup-targetUnderFullProtection"},
            {doMissilesMeetShield, "controls-alertPopup-targetUnderFullProtection-missileStrike"},
            {warnsTarget, "forms-troopsSending-missilesCombineWarning"},
            {doScoutsMeetShield, "controls-alertPopup-targetUnderIntelligenceProtection"},
            {isGeneralAlone, isRaid ? "controls-alertPopup-generalWillNotBringDamage"
                                    : "controls-alertPopup-generalSoLonely"}})
        ->StartProcess();
}

/// Warns players under a shield that they may lose it, before a joint attack is created.
void TroopsDispatch::ConfirmJointAttack(Action<> create) {
    const auto isProtected = [] {
        return ShieldHelper::GetActiveShield(AppModel::ReadUser()) == EffectTypeId::UserFullProtection;
    };
    New<AlertSequence>(
        std::move(create),
        std::vector<AlertSequence::AlertCheck>{{isProtected, "controls-alertPopup-canLosefullProtection"}})
        ->StartProcess();
}

Ref<UnitSendCmd> TroopsDispatch::Send() const { return SendAs(TroopsPayload->Order, Settings.MapObjTypeId); }
Ref<UnitSendCmd> TroopsDispatch::SendToInitiator() const {
    return SendAs(TroopsOrderId::Reinforcement, MapObjectTypeId::UserOrLocation);
}

/// Creates the command that sends the troops. The command contains the position where the player has seen the target.
/// If the target has moved since then, the server refuses to send the troops.
Ref<UnitSendCmd> TroopsDispatch::SendAs(TroopsOrderId order, MapObjectTypeId targetType) const {
    const auto input = New<UnitSendInput>();
    input->OwnerUserId = *Settings.OwnerId;
    input->TargetUserId = *Settings.TargetId;
    input->TargetTypeId = targetType;
    input->TargetExternalSlotId = Settings.ExternalSlotId;
    input->CooperativeAttackId = Settings.CooperativeAttackId;
    input->TroopsPayload = TroopsPayload->ShallowCopy();
    input->TroopsPayload->Order = order;
    input->BunkerTroops = BunkerTroops;
    input->IsFromUserContacts = _isFromUserContacts;
    input->KnownTargetMapPos = Settings.TargetPosition;
    if (!input->KnownTargetMapPos) {
        const auto pos = TroopsInfoHelper::GetMapPos(AppModel::ReadUser(), Settings.MapObjTypeId, *Settings.TargetId);
        if (pos) input->KnownTargetMapPos = pos->Clone();
    }
    return New<UnitSendCmd>(input);
}

Ref<JoinCooperativeAttackCmd> TroopsDispatch::Join(std::optional<int32_t> slot) const {
    const auto input = New<JoinCooperativeAttackInput>();
    input->InitiatorUserId = *Settings.TargetId;
    input->CooperativeAttackId = *Settings.CooperativeAttackId;
    input->OpenSlotId = slot;
    input->Troops = TroopsPayload->Troops;
    input->BunkerTroops = BunkerTroops;
    input->Generals = TroopsPayload->GeneralsSquad;
    return New<JoinCooperativeAttackCmd>(input);
}

}
