#pragma once

#include <optional>

#include "model/messages/BaseMessageWrapperCmd.h"

namespace vantrel {

class Message;
enum class AdviserTypeId : int32_t;

/// All letters, if they aren't here yet.
class GetConversationsCmd : public CmdCallbacks<GetConversationsCmd, BaseMessageWrapperCmd> {
public:
    GetConversationsCmd() : CmdCallbacks("GetConversationsCmd") {}

private:
    void CreateCommands(const MessagesRepository& mail) override;
};

class GetConversationInput : public Object {
    VANTREL_OBJECT(GetConversationInput)
    int64_t UserId = 0;
};

/// The letters to and from one player.
class GetConversationCmd : public CmdCallbacks<GetConversationCmd, BaseMessageWrapperCmd> {
public:
    explicit GetConversationCmd(int64_t userId) : CmdCallbacks("GetConversationCmd"), _userId(userId) {}

private:
    void CreateCommands(const MessagesRepository& mail) override;

    const int64_t _userId;
};

class GetNewestMessagesInput : public Object {
    VANTREL_OBJECT(GetNewestMessagesInput)
    std::optional<int64_t> FromMessageId = 0;
    int64_t Count = 0;
    int32_t GroupId = 0;
};

/// The reports of some groups, each with a request of its own.
class GetNewestMessagesCmd : public CmdCallbacks<GetNewestMessagesCmd, BaseMessageWrapperCmd> {
public:
    explicit GetNewestMessagesCmd(const List<AdviserTypeId>& groupIds)
        : CmdCallbacks("GetNewestMessagesCmd"), _groupIds(groupIds.Clone()) {}

private:
    void CreateCommands(const MessagesRepository& mail) override;

    const List<AdviserTypeId> _groupIds;
};

/// The newest unread report on the alliance's relations, for the conversation with the demo player.
class GetLastUnreadDiplomaticRelationsReport
    : public CmdCallbacks<GetLastUnreadDiplomaticRelationsReport, BaseMessageWrapperCmd> {
public:
    GetLastUnreadDiplomaticRelationsReport() : CmdCallbacks("GetLastUnreadDiplomaticRelationsReport") {}

    /// Absent when there is none.
    Ref<Message> ResultDto;

private:
    void CreateCommands(const MessagesRepository& mail) override;
};

}
