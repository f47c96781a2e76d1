#pragma once

#include <optional>

#include "model/messages/BaseMessageWrapperCmd.h"

namespace vantrel {

enum class AdviserTypeId : int32_t;

/// Loads all letters from the server, if the client doesn't have them yet.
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

/// Loads the letters between the player and another player.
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

/// Loads the reports of several groups, with one request for each group. Each group has a topic, such as battles or
/// trade.
class GetNewestMessagesCmd : public CmdCallbacks<GetNewestMessagesCmd, BaseMessageWrapperCmd> {
public:
    explicit GetNewestMessagesCmd(const List<AdviserTypeId>& groupIds)
        : CmdCallbacks("GetNewestMessagesCmd"), _groupIds(groupIds.Clone()) {}
    Ref<GetNewestMessagesCmd> DisableErrorPopup() { return _errorPopupEnabled = false, This(); }

private:
    void CreateCommands(const MessagesRepository& mail) override;

    const List<AdviserTypeId> _groupIds;
};

}
