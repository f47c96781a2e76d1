#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "model/config/SceneObjectType.h"
#include "model/map/IgnoreBonusTroopsService.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatRoomValidator.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialogs.h"
#include "model/messages/MessageTraits.h"
#include "model/messages/UserChatSettings.h"
#include "model/quests/QuestFilter.h"
#include "model/quests/QuestState.h"

/// \file
/// Services of other applications that use the same code and are built elsewhere.

namespace vantrel {

class SocialIgnoreBonusTroopsService : public Implements<Object, IIgnoreBonusTroopsService> {
public:
    bool IsIgnored(const SceneObjectType& type) const override;
};

class SocialChatRoomValidator : public Implements<Object, IChatRoomValidator> {
public:
    bool IsAdminMessageVisible(const ChatRoom& room, AdministrativeChatMessageType type,
                               const Ref<const UserChatSettings>& settings) override;
};

/// Like `MobileMessageDialogs`, but a conversation also contains letters that the other player has sent to everybody,
/// and a few types of reports. Letters to everybody have no receiver.
class SocialMessageDialogs : public MessageDialogs {
public:
    SocialMessageDialogs();

protected:
    int64_t GetUserId(const MessageBody& letter, int64_t from, int64_t to) const override;
};

class VelmoraEngineMessageTraits : public Implements<Object, IMessageTraits> {
public:
    AdviserTypeId GetGroupId(const Message& message) const override;
};

class SocialQuestFilter : public Implements<Object, IQuestFilter> {
public:
    bool CanSkip(const QuestState&) const override { return false; }
};

}
