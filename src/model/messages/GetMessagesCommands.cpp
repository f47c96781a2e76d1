#include "model/messages/GetMessagesCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/MessageCmd.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/DemoUserManager.h"
#include "services/game/GameCmd.h"

namespace vantrel {

VANTREL_TYPE(GetConversationInput, Object, "Assets.Core.Model.Gameplay.Messages.GetConversationCmd.Input",
    FIELD(UserId, "u"))
VANTREL_TYPE(GetNewestMessagesInput, Object, "Assets.Core.Model.Gameplay.Messages.GetNewestMessagesCmd.Input",
    FIELD(FromMessageId, "s"),
    FIELD(Count, "c"),
    FIELD(GroupId, "g"))

namespace {

class ConversationsRequestCmd : public MessageCmd<ConversationsRequestCmd, Void> {
public:
    ConversationsRequestCmd() : MessageCmd("Messages.GetConversations") {}

private:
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
        user.Messages().Repository().SetConversationRequested(Request()->Value->UserId);
    }
};

class NewestMessagesRequestCmd : public MessageCmd<NewestMessagesRequestCmd, GetNewestMessagesInput> {
public:
    explicit NewestMessagesRequestCmd(const Ref<GetNewestMessagesInput>& input)
        : MessageCmd("Messages.GetNewest", input) {}

private:
    void OnStored(UserEditGuard& user, const List<Ref<Message>>&) override {
        user.Messages().Repository().SetReportsRequested(static_cast<AdviserTypeId>(Request()->Value->GroupId));
    }
};

class DiplomaticReportRequestCmd : public GameCmd<DiplomaticReportRequestCmd, Void, Message> {
public:
    explicit DiplomaticReportRequestCmd(Ref<GetLastUnreadDiplomaticRelationsReport> owner)
        : GameCmd("Messages.GetLastUnreadDiplomaticRelationsReport"), _owner(std::move(owner)) {}

private:
    /// Passes the report to the command that has started this request, and adds it to the player's mail. `report` is
    /// null if the player has already read all reports about diplomatic relations.
    void OnOk(const Ref<Message>& report) override {
        _owner->ResultDto = report;
        if (!report) return;
        const auto user = WaitForUser();
        // The mail shows this report like a letter from the demo player. This player belongs to the game and isn't a
        // real person.
        const auto dialog = user.Messages().Repository().GetDialog(AppModel::DemoUser().UserId);
        if (dialog) dialog->Add(report);
    }

    const Ref<GetLastUnreadDiplomaticRelationsReport> _owner;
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

/// The mail sorts the reports into groups. Adds one request for each group in `_groupIds`. Skips groups that were
/// already requested since the sign-in.
void GetNewestMessagesCmd::CreateCommands(const MessagesRepository& mail) {
    for (const auto group : _groupIds) {
        if (mail.IsReportsRequested(group)) continue;
        const auto input = New<GetNewestMessagesInput>();
        input->Count = mail.GetReportsCount(group);  // all reports that the server has counted in this group
        input->GroupId = static_cast<int32_t>(group);
        AddRequest(New<NewestMessagesRequestCmd>(input));
    }
}

void GetLastUnreadDiplomaticRelationsReport::CreateCommands(const MessagesRepository&) {
    AddRequest(New<DiplomaticReportRequestCmd>(this));
}

}
