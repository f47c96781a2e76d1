#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/messages/Message.h"

namespace vantrel {

/// Sends a letter. The caller sets its type, sender, receiver, text and time.
class MessageSendCmd : public UserEditCmd<MessageSendCmd, Message, int64_t> {
public:
    explicit MessageSendCmd(const Ref<Message>& message);

protected:
    void Edit(UserEditGuard& user, const Ref<Message>& message, const int64_t& id) override;
};

// `MessageBlackListAddCmd` blocks the letters of a player. `MessageBlackListRemoveCmd` unblocks them again.

class MessageBlackListAddCmd : public UserEditCmd<MessageBlackListAddCmd, int64_t, int64_t> {
public:
    explicit MessageBlackListAddCmd(int64_t userId) : UserEditCmd("Messages.BlackListAdd", userId) {}

protected:
    void Edit(UserEditGuard& user, const int64_t& userId, const int64_t& answer) override;
};

class MessageBlackListRemoveCmd : public UserEditCmd<MessageBlackListRemoveCmd, int64_t, int64_t> {
public:
    explicit MessageBlackListRemoveCmd(int64_t userId) : UserEditCmd("Messages.BlackListRemove", userId) {}

protected:
    void Edit(UserEditGuard& user, const int64_t& userId, const int64_t& answer) override;
};

}
