#include "screens/troops/sending/TroopsDispatch.h"

#include "core/AppModel.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/MapPos.h"
#include "model/map/TroopsPayload.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitSendCmd.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/PopupQueue.h"
#include "screens/troops/TroopsLocalizationHelper.h"

namespace vantrel {

static Ref<Troops> NotEmpty(const Ref<Troops>& troops) { return troops && !troops->IsEmpty() ? troops : nullptr; }

TroopsDispatch::TroopsDispatch(const TroopsSendingState& chosen)
    : Settings(chosen.FilterSettings),
      TroopsPayload(chosen.SelectedSectorTroopsPayload->ShallowCopy()),
      BunkerTroops(NotEmpty(chosen.SelectedBunkerTroops)),
      _isFromUserContacts(chosen.FromUserContacts) {}

bool TroopsDispatch::MixesMissiles(const Ref<vantrel::TroopsPayload>& payload) {
    if (!payload || payload->Order != TroopsOrderId::MissileStrike || !payload->Troops) return false;
    const auto types = payload->Troops->CountByType.Keys();
    return types.Any(&TroopsTypeIdExtensions::IsMissileUnit) && types.Any(&TroopsTypeIdExtensions::IsHiddenMissileUnit);
}

/// Warns the player about everything that speaks against this march, one question after the other, and then sends it.
void TroopsDispatch::Confirm(Action<> send) const {
    using enum TroopsOrderId;
    const auto settings = Settings;
    const auto payload = TroopsPayload;
    const auto bunker = BunkerTroops;
    const auto order = payload->Order;
    const auto shield = ShieldHelper::GetActiveShield(AppModel::ReadUserOrUseCurrent());
    const bool isRaid = settings.MapObjTypeId == MapObjectTypeId::RaidLocation;
    const bool isJoint = settings.CooperativeAttackId.has_value();
    const bool isToOthers = settings.TargetId != AppModel::UserId() && !settings.ExternalSlotId;
    const auto isTargetUnder = [=](EffectTypeId type) {
        return isToOthers && !isRaid && ShieldHelper::IsUnderShield(*settings.TargetId, type);
    };
    const bool isRecon = order == Intelligence;
    const auto isGeneralAlone = [=] {
        if (!payload->HasGenerals() || order == Return || order == Bunker) return false;
        if ((payload->Troops && payload->Troops->Capacity() > 0) || bunker) return false;
        const auto test =
            UnitIs::ThisUser && UnitIs::Troops && UnitIs::InTargetSector && UnitIs::WithTarget(*settings.TargetId);
        return !isJoint || !AppModel::ReadUserOrUseCurrent().Units().Get().Any(
                               test && UnitIs::InCooperativeAttack(settings.CooperativeAttackId));
    };
    const char* generalAlone =
        isRaid ? "controls-alertPopup-generalWillNotBringDamage" : "controls-alertPopup-generalSoLonely";
    using Check = AlertSequence::AlertCheck;
    New<AlertSequence>(
        std::move(send),
        std::vector<Check>{
            {[=] {
                 return shield == EffectTypeId::UserFullProtection && !isJoint &&
                        ShieldHelper::IsAggressiveOrder(order, isRaid);
             },
             "controls-alertPopup-canLosefullProtection"},
            {[=] { return shield == EffectTypeId::UserProtectionIntelligence && isRecon; },
             "controls-alertPopup-canLosefullProtection"},
            {[=] {
                 return !isJoint && (ShieldHelper::IsAggressiveOrder(order) || isRecon) &&
                        isTargetUnder(EffectTypeId::UserFullProtection);
             },
             "controls-alertPopup-targetUnderFullProtection"},
            {[=] { return order == MissileStrike && isTargetUnder(EffectTypeId::UserFullProtection); },
             "controls-alertPopup-targetUnderFullProtection-missileStrike"},
            {[=] { return isToOthers && MixesMissiles(payload); }, "forms-troopsSending-missilesCombineWarning"},
            {[=] { return isRecon && isTargetUnder(EffectTypeId::UserProtectionIntelligence); },
             "controls-alertPopup-targetUnderIntelligenceProtection"},
            {isGeneralAlone, generalAlone}})
        ->StartProcess();
}

/// Warns players under a shield that they may lose it, before a joint attack is created.
void TroopsDispatch::ConfirmJointAttack(Action<> create) {
    const auto isProtected = [] {
        return ShieldHelper::GetActiveShield(AppModel::ReadUserOrUseCurrent()) == EffectTypeId::UserFullProtection;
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

/// Creates the order that sends the troops.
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
        const auto pos =
            TroopsInfoHelper::GetMapPos(AppModel::ReadUserOrUseCurrent(), Settings.MapObjTypeId, *Settings.TargetId);
        if (pos) input->KnownTargetMapPos = pos->Clone();
    }
    return New<UnitSendCmd>(input);
}

/// Creates the order that adds the troops to an ally's joint attack.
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
