/*
 * Loads letters and reports, but only those that the client hasn't requested yet. The
 * `CreateCommands` functions look up marks in the `MessagesRepository` and add a request where the
 * mark is missing. The request classes set these marks in `OnStored`, so a repeated command adds
 * nothing once its messages have arrived.
 */
#include "model/messages/GetMessagesCommands.h"

#include "base/Register.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/MessageCmd.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GetConversationInput, Object,
    FIELD(UserId, "u"))
VANTREL_TYPE(GetNewestMessagesInput, Object,
    FIELD(FromMessageId, "s"),
    FIELD(Count, "c"),
    FIELD(GroupId, "g"))

namespace {

class ConversationsRequestCmd : public MessageCmd<ConversationsRequestCmd, Void> {
public:
    ConversationsRequestCmd() : MessageCmd("Messages.GetConversations") {}

private:
    // The mark is set here and not when the request is created. A request that never gets this far
    // leaves no mark, so the letters can be requested again.
    void OnStored(UserEditGuard& user, const List<Ref<Message>>&) override {
        user.Messages().Repository().SetConversationsRequested();
    }
};

class ConversationRequestCmd : public MessageCmd<ConversationRequestCmd, GetConversationInput> {
public:
    explicit ConversationRequestCmd(const Ref<GetConversationInput>& input)
        : MessageCmd("Messages.GetConversation", input) {}

private:
    void OnStored(UserEditGuard& user, const List<Ref<Message>>&) override {
        // Take the id from the request and not from the messages, so that the mark doesn't depend
        // on the list containing any.
        user.Messages().Repository().SetConversationRequested(Request()->Value->UserId);
    }
};

class NewestMessagesRequestCmd : public MessageCmd<NewestMessagesRequestCmd, GetNewestMessagesInput> {
public:
    explicit NewestMessagesRequestCmd(const Ref<GetNewestMessagesInput>& input)
        : MessageCmd("Messages.GetNewest", input) {}

private:
    void OnStored(UserEditGuard& user, const List<Ref<Message>>&) override {
        // Turns the number back into the enum value that `GetNewestMessagesCmd::CreateCommands`
        // has converted for the request.
        user.Messages().Repository().SetReportsRequested(static_cast<AdviserTypeId>(Request()->Value->GroupId));
    }
};

}

void GetConversationsCmd::CreateCommands(const MessagesRepository& mail) {
    if (!mail.IsConversationsRequested()) AddRequest(New<ConversationsRequestCmd>());
}

void GetConversationCmd::CreateCommands(const MessagesRepository& mail) {
    if (mail.IsConversationRequested(_userId)) return;
    const auto input = New<GetConversationInput>();
    input->UserId = _userId;
    AddRequest(New<ConversationRequestCmd>(input));
}

/// Reports are grouped by topic, such as battles or trade. Adds one request for each group in `_groupIds`. Skips groups
/// that the client has already loaded since the sign-in.
void GetNewestMessagesCmd::CreateCommands(const MessagesRepository& mail) {
    for (const auto group : _groupIds) {
        // Each group is checked on its own. If one of three groups is already loaded, the other
        // two still get their requests.
        if (mail.IsReportsRequested(group)) continue;
        const auto input = New<GetNewestMessagesInput>();
        input->Count = mail.GetReportsCount(group);  // request all reports of the group
        input->GroupId = static_cast<int32_t>(group);
        AddRequest(New<NewestMessagesRequestCmd>(input));
    }
}

}
