#include "model/messages/MessageSendCmd.h"

#include "core/LogManager.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

static constinit Logger Log("MessageSendCmd");

MessageSendCmd::MessageSendCmd(const Ref<Message>& message) : UserEditCmd("Messages.Send", message) {
    if (message->Body->UserIdTo == -1) Log.Error("Message with UserIdTo = -1 detected");
}

void MessageSendCmd::Edit(UserEditGuard& user, const Ref<Message>& message, const int64_t&) {
    // If the server stores messages outside the player's state, it sends this message back with a later response. The
    // client adds it then, so don't add it here too.
    if (!MessageWrapper::IsExternal()) user.Messages().AddMessage(message);
}

void MessageBlackListAddCmd::Edit(UserEditGuard& user, const int64_t& userId, const int64_t&) {
    user.Messages().AddToBlackList(userId);
}

void MessageBlackListRemoveCmd::Edit(UserEditGuard& user, const int64_t& userId, const int64_t&) {
    user.Messages().RemoveFromBlackList(userId);
}

}
