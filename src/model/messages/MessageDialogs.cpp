/*
 * Files each letter under the other player's id and drops a conversation with its last letter.
 * Adding and removing both derive that id from the message, so its group, sender and receiver must
 * not change in between.
 */
#include "model/messages/MessageDialogs.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageTraits.h"

namespace vantrel {

VANTREL_LOCATOR(MessageDialogs, Core) {
    locator.Register<MessageDialogs, MobileMessageDialogs>(LocatorReceivePolicy::AlwaysNewInstance);
}

void MessageDialogs::TryAddDialog(const Ref<Message>& message) {
    const int64_t userId = GetUserId(*message);
    if (userId == Nobody) return;
    auto& dialog = _dialogs.GetOrAdd(userId);
    if (!dialog) dialog = New<MessageDialog>(userId);
    dialog->Add(message);
}

void MessageDialogs::TryRemoveDialog(const Message& message) {
    // This is `Nobody` for a message in no conversation. TryAddDialog() stores nothing under that
    // key, so nothing is removed.
    const int64_t userId = GetUserId(message);
    const auto dialog = Get(userId);
    if (dialog && !dialog->Remove(message)) _dialogs.Remove(userId);
}

int64_t MessageDialogs::GetUserId(const Message& message) const {
    if (!message.Body || Traits->GetGroupId(message) != AdviserTypeId::None) return Nobody;
    const auto& letter = *message.Body;
    return GetUserId(letter, letter.UserIdFrom.value_or(Nobody), letter.UserIdTo.value_or(Nobody));
}

MobileMessageDialogs::MobileMessageDialogs() : MessageDialogs(New<ThornvaleEngineMessageTraits>()) {}

int64_t MobileMessageDialogs::GetUserId(const MessageBody&, int64_t from, int64_t to) const {
    const int64_t me = AppModel::UserId();
    // If the player's id is 7, letters from 7 to 9 and from 9 to 7 both give 9.
    if (from == me) return to;
    return to == me ? from : Nobody;
}

}
