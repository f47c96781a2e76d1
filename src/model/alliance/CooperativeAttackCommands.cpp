#include "model/alliance/CooperativeAttackCommands.h"

#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(OpenCooperativeAttackSlotInput, Object,
    FIELD(InitiatorUserId, "i"),
    FIELD(AttackId, "a"),
    FIELD(DesiredSlotId, "s"))

VANTREL_TYPE(ApplyCooperativeAttackBonusInput, Object,
    FIELD(InitiatorId, "s"),
    FIELD(AttackId, "a"),
    FIELD(ItemId, "i"))

VANTREL_TYPE(SendCooperativeAttackInput, Object,
    FIELD(AttackId, "a"))

VANTREL_TYPE(SendCooperativeAttackOutput, Object,
    FIELD(UnitSent, "u"))

VANTREL_TYPE(CancelCooperativeAttackInput, Object,
    FIELD(InitiatorUserId, "i"),
    FIELD(CooperativeAttackId, "a"))

using Rules = CooperativeAttackRules;

static void NotifyItemUsed(UserEditGuard& user, BlackMarketItemId itemId) {
    user.Notifications().Enqueue(New<BlackMarketItemActivatedNotification>(Rules::GetItem(itemId)));
}

/// Creates the command that opens a closed slot of a joint attack, so that one more member can take part.
/// If `desiredSlotId` is `AllSlots`, the command opens all closed slots at once.
OpenCooperativeAttackSlotCmd::OpenCooperativeAttackSlotCmd(int64_t initiatorUserId, int64_t attackId,
                                                           int32_t desiredSlotId)
    : UserEditCmd("OpenCooperativeAttackSlot", MakeInput<OpenCooperativeAttackSlotInput>([&](auto& input) {
                      input.InitiatorUserId = initiatorUserId;
                      input.AttackId = attackId;
                      input.DesiredSlotId = desiredSlotId;
                  })) {}

/// Returns the slots of a joint attack. Each member who takes part fills one slot. Throws if the attack doesn't exist.
static List<Ref<CooperativeAttackSlot>> GetSlots(const UserReadGuard& user, int64_t initiatorId, int64_t attackId) {
    const auto& attacks = user.Alliance().CooperativeAttack();
    if (initiatorId == user.Id()) {
        if (const auto ownAttack = attacks.FindUserCooperativeAttack(attackId)) return ownAttack->Slots;
    } else if (const auto attack = attacks.FindAllianceCooperativeAttack(initiatorId, attackId)) {
        return attack->Slots;
    }
    throw ClientLogicException(ErrorCode::CooperativeAttack_AttackNotFound, "Cannot find attack");
}

/// Checks if the player can open a slot of a joint attack, so that one more member can send troops. A single slot costs
/// resources. If the slot id is `AllSlots`, the player uses an item to open all slots at once.
void OpenCooperativeAttackSlotCmd::Validate(const UserReadGuard& user,
                                            const Ref<OpenCooperativeAttackSlotInput>& input) {
    const int32_t slotId = input->DesiredSlotId;
    Rules::CheckEnabled();
    Rules::CheckMember(user);
    Rules::CheckSlot(slotId);
    const auto slots = GetSlots(user, input->InitiatorUserId, input->AttackId);
    if (slotId != AllSlots) {
        if (slots[slotId]->OpenerId)
            throw ClientLogicException(ErrorCode::CooperativeAttack_TroopsSlotIsOpened, "Slot is opened");
        return Rules::CheckSlotPrice(user, slotId);
    }
    const auto item = Rules::GetItem(BlackMarketItemId::CooperativeAttackAllSlotsOpener);
    if (!item || !item->CoopAttackSlotOpeningData)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Wrong item");
    Rules::CheckItem(user, BlackMarketItemId::CooperativeAttackAllSlotsOpener);
}

/// Called before the server has answered. Takes the price for opening the slots: an item if the player opens all slots,
/// or resources for a single slot. If the player has started the joint attack, also shows the slots as open.
void OpenCooperativeAttackSlotCmd::PreEdit(UserEditGuard& user, const Ref<OpenCooperativeAttackSlotInput>& input) {
    const int32_t slotId = input->DesiredSlotId;
    if (slotId == AllSlots)
        AddUndo(user.BlackMarket().UseItem(BlackMarketItemId::CooperativeAttackAllSlotsOpener));
    else
        AddUndo(Payment::Pay(user, Rules::GetSlotPrice(slotId)));
    // Don't change the attacks of other members. The client loads their new state from the server.
    if (input->InitiatorUserId != user.Id()) return;
    const auto slots = GetSlots(user, user.Id(), input->AttackId);
    const auto chosenSlots = slotId == AllSlots ? slots : List<Ref<CooperativeAttackSlot>>{slots[slotId]};
    const auto slotsToOpen = chosenSlots.Where([](const auto& slot) { return !slot->OpenerId; });
    const auto setOpener = [slotsToOpen](UserEditGuard& user, std::optional<int64_t> openerId) {
        for (const auto& slot : slotsToOpen) slot->OpenerId = openerId;
        user.Alliance().CooperativeAttack().OnChanged.Enqueue();
    };
    setOpener(user, user.Id());
    AddUndo([setOpener](UserEditGuard& user) { setOpener(user, std::nullopt); });
}

void OpenCooperativeAttackSlotCmd::Finish(UserEditGuard& user, const Ref<OpenCooperativeAttackSlotInput>& input) {
    if (input->DesiredSlotId == AllSlots) NotifyItemUsed(user, BlackMarketItemId::CooperativeAttackAllSlotsOpener);
}

ApplyCooperativeAttackBonusCmd::ApplyCooperativeAttackBonusCmd(int64_t initiatorId, int64_t attackId,
                                                               BlackMarketItemId itemId)
    : UserEditCmd("ApplyCooperativeAttackBonus", MakeInput<ApplyCooperativeAttackBonusInput>([&](auto& input) {
                      input.InitiatorId = initiatorId;
                      input.AttackId = attackId;
                      input.ItemId = itemId;
                  })) {}

/// Checks if the player can use this item to make the troops of a joint attack stronger.
void ApplyCooperativeAttackBonusCmd::Validate(const UserReadGuard& user,
                                              const Ref<ApplyCooperativeAttackBonusInput>& input) {
    Rules::CheckEnabled();
    Rules::CheckMember(user);
    const auto item = Rules::GetItem(input->ItemId);
    if (!item || !item->CoopAttackOffenceBonusData)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "To low rank to perform action");
    Rules::CheckItem(user, input->ItemId);
}

void ApplyCooperativeAttackBonusCmd::PreEdit(UserEditGuard& user, const Ref<ApplyCooperativeAttackBonusInput>& input) {
    AddUndo(user.BlackMarket().UseItem(input->ItemId));
}

void ApplyCooperativeAttackBonusCmd::Finish(UserEditGuard& user, const Ref<ApplyCooperativeAttackBonusInput>& input) {
    NotifyItemUsed(user, input->ItemId);
}

SendCooperativeAttackCmd::SendCooperativeAttackCmd(int64_t attackId)
    : UserEditCmd("SendCooperativeAttack",
                  MakeInput<SendCooperativeAttackInput>([&](auto& input) { input.AttackId = attackId; })) {}

/// Checks if the player can send a joint attack before its planned time. This requires a certain technology.
void SendCooperativeAttackCmd::Validate(const UserReadGuard& user, const Ref<SendCooperativeAttackInput>& input) {
    const auto configuration = StaticData::Current()->CooperativeAttackData;
    if (!user.Technologies().HasActiveTechnology(configuration->CooperativeAttackLimitTechnology,
                                                 configuration->InstantSendAttackTechnologyLevel))
        throw ClientLogicException(ErrorCode::CooperativeAttack_CannotSendAttackImmediately,
                                   "Cannot send cooperative attack immediately");
    if (!user.Alliance().CooperativeAttack().FindUserCooperativeAttack(input->AttackId))
        throw ClientLogicException(ErrorCode::CooperativeAttack_AttackNotFound, "Attack is not found");
}

void SendCooperativeAttackCmd::PreEdit(UserEditGuard& user, const Ref<SendCooperativeAttackInput>& input) {
    const auto state = user.Alliance().CooperativeAttack().DispatchAttack(input->AttackId);
    _unit = state->CreatedUnit;
    AddUndo([state](UserEditGuard& user) { user.Alliance().CooperativeAttack().UndoDispatchAttack(*state); });
}

/// Called when the server has sent the player's joint attack to its target. PreEdit() has already created the attacking
/// unit (`_unit`), so that the player sees it at once. Updates this unit with the server's data. Also ends the player's
/// shield, because players who attack lose their protection.
void SendCooperativeAttackCmd::Edit(UserEditGuard& user, const Ref<SendCooperativeAttackInput>&,
                                    const Ref<SendCooperativeAttackOutput>& output) {
    _unit->Update(user, output->UnitSent);
    user.KnownUsers().UpdateOnUnitSent(*_unit);  // adds an attacked player to the player's enemies
    user.Effect().Sent(*_unit);                  // ends the shield
    user.Generals().TryUpdateGenerals();         // loads data of other members' generals who travel with the unit
}

CancelCooperativeAttackCmd::CancelCooperativeAttackCmd(int64_t initiatorUserId, int64_t cooperativeAttackId)
    : UserEditCmd("CancelCooperativeAttack", MakeInput<CancelCooperativeAttackInput>([&](auto& input) {
                      input.InitiatorUserId = initiatorUserId;
                      input.CooperativeAttackId = cooperativeAttackId;
                  })) {}

/// Checks if the player can cancel the joint attack. Members can cancel their own attacks, and the leader of the
/// alliance can cancel all.
void CancelCooperativeAttackCmd::Validate(const UserReadGuard& user, const Ref<CancelCooperativeAttackInput>& input) {
    const auto& alliance = user.Alliance();
    if (input->InitiatorUserId == user.Id()) {
        if (alliance.CooperativeAttack().FindUserCooperativeAttack(input->CooperativeAttackId)) return;
        throw ClientLogicException(ErrorCode::CooperativeAttack_AttackNotFound, "Cannot find attack");
    }
    if (!alliance.HasAlliance() || !alliance.UserRankId())
        throw ClientLogicException(ErrorCode::CooperativeAttack_UserNotInAlliance, "User is not in alliance");
    if (!alliance.IsAllianceLead())
        throw ClientLogicException(ErrorCode::AllianceCity_OperationIsNotPermitted,
                                   "User has no permitions to inititate cooperative attack");
}

/// Called before the server has answered. Removes the cancelled attack, and the units that other members have sent to
/// the player's base for it. The player's own troops in the attack stay until Edit() returns them to the army. If the
/// leader cancels the attack of another member, does nothing, because the client loads this change from the server.
void CancelCooperativeAttackCmd::PreEdit(UserEditGuard& user, const Ref<CancelCooperativeAttackInput>& input) {
    if (input->InitiatorUserId != user.Id()) return;
    auto& attacks = user.Alliance().CooperativeAttack();
    const auto attack = attacks.FindUserCooperativeAttack(input->CooperativeAttackId);
    // The troops of the other members wait in the base of the player who has planned the attack, or are on their way to
    // it. So find the units that have this base as their target.
    const auto supportUnits = user.Units().Get().Where(UnitIs::InCooperativeAttack(attack->Id) &&
                                                       UnitIs::WithTarget(user.Id()) && !UnitIs::ThisUser);
    // The player can start a limited number of joint attacks, and gets one more at NextAvailableAttackDate(). A
    // cancelled attack doesn't count. If this gives the player the full number again, CancelCooperativeAttack() clears
    // the date. So the undo step must restore it.
    AddUndo([=, date = attacks.NextAvailableAttackDate()](UserEditGuard& user) {
        auto& attacks = user.Alliance().CooperativeAttack();
        attacks.UndoCancelCooperativeAttack(attack);
        attacks.SetNextAvailableAttackDate(date);
        for (const auto& unit : supportUnits) user.Units().Add(unit);
        attacks.OnChanged.Enqueue();
    });
    for (const auto& unit : supportUnits) user.Units().Remove(unit);
    attacks.CancelCooperativeAttack(attack);
    attacks.OnChanged.Enqueue();
}

/// Called when the server has cancelled the attack. If it was the player's own attack, returns the player's troops to
/// the army. These troops were waiting in the player's base as a separate unit, so they need no time to return.
void CancelCooperativeAttackCmd::Edit(UserEditGuard& user, const Ref<CancelCooperativeAttackInput>& input) {
    if (input->InitiatorUserId != user.Id()) return;
    const auto ownUnit =
        user.Units().Get().FirstOrDefault(UnitIs::InCooperativeAttack(input->CooperativeAttackId) && UnitIs::ThisUser &&
                                          UnitIs::WithTarget(user.Id()) && UnitIs::InTargetSector);
    if (!ownUnit) return;
    ownUnit->CooperativeAttackId.reset();
    if (ownUnit->TroopsPayload) ownUnit->TroopsPayload->Order = TroopsOrderId::Return;
    constexpr TimeSpan NoTravelTime;
    ownUnit->MoveBack(user.Normalization().Time(), NoTravelTime);
    user.Units().OnUnitStateChanged.Enqueue(ownUnit);
}

}
