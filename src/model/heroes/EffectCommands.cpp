/*
 * Uses up effect items and clears effects that have ended. For an activation, Validate() looks up
 * the item's type, PreEdit() takes the item from the player, Edit() merges the effect from the
 * server's answer, and Finish() updates the notes and queues a notification. Validate() must run
 * first, because it stores the item type that Finish() reads.
 */
#include "model/heroes/EffectCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ActivateEffectItemInput, Object,
    FIELD(TypeId, "i"),
    FIELD(TargetUserId, "t"),
    FIELD(ProlongEffectId, "p"))

/// Creates a command that uses an item of the type `typeId`. The item gives an effect to the player `targetUserId`. If
/// `prolongEffectId` is set, the item extends this running effect instead.
ActivateEffectItemCmd::ActivateEffectItemCmd(int32_t typeId, int64_t targetUserId,
                                             std::optional<int64_t> prolongEffectId)
    : UserEditCmd("EffectManager.ActivateEffectItem", MakeInput<ActivateEffectItemInput>([&](auto& input) {
                      input.TypeId = typeId;
                      input.TargetUserId = targetUserId;
                      input.ProlongEffectId = prolongEffectId;
                  })) {}

void ActivateEffectItemCmd::Validate(const UserReadGuard& user, const Ref<ActivateEffectItemInput>& input) {
    // Kept in a member because Finish() needs the type again for the notification.
    _itemType = StaticData::Current()->BlackMarketData->GetType(input->TypeId);
    // An unknown type and a type the player has no items of give the same error. The null test
    // comes first, so the check of the effect data below can use the pointer.
    if (!_itemType || !user.BlackMarket().HasItems(input->TypeId))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindBoughtItem, "Threre is no item with such id");
    if (!_itemType->EffectData) throw ClientLogicException("Item has no effects to apply.");
}

void ActivateEffectItemCmd::PreEdit(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input) {
    // The item is gone before the server has answered. UseItem() returns the matching undo, which
    // must be registered so that a failed request can take this change back.
    AddUndo(user.BlackMarket().UseItem(input->TypeId));
}

void ActivateEffectItemCmd::Edit(UserEditGuard& user, const Ref<ActivateEffectItemInput>&,
                                 const Ref<EffectItem>& effect) {
    // The merge comes first, so that the update of the dependents already sees the new effect.
    // That update gets the player's normalization time as the moment of the change.
    user.Effect().AddOrMergeEffect(effect);
    user.Effect().UpdateDependents(user, user.Normalization().Time());
}

void ActivateEffectItemCmd::Finish(UserEditGuard& user, const Ref<ActivateEffectItemInput>&, const Ref<EffectItem>&) {
    AppModel::UserNotes().Update(user.Id(), user.Effect().EffectItems());
    user.Notifications().Enqueue(user.Notifications().GetBmiActivationNotification(_itemType));
}

void RemoveFinishedStatesCmd::Edit(UserEditGuard& user) {
    user.Effect().RemoveOutdatedStates();
}

// Edit() has changed the list of states, so the additional effects are marked as dirty afterwards.
void RemoveFinishedStatesCmd::Finish(UserEditGuard& user) { user.Effect().MarkAsDirtyAdditionalEffects(); }

}
