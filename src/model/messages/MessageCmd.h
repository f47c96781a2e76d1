#pragma once

#include "base/Clone.h"
#include "base/List.h"
#include "base/Register.h"
#include "model/messages/Message.h"
#include "net/CmdRecords.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameRequest.h"
#include "services/game/GameResponse.h"

namespace vantrel {

class UserEditGuard;

/// Data that every request for mail contains.
class MessagesDto : public Object {
    VANTREL_OBJECT(MessagesDto)
    int64_t KnownUserRevision = 0;
    // The messages and conversations that the player has removed or read since the last request. Lists can be null.
    List<int64_t> MessagesRemoveIds;
    List<int64_t> MessagesMarkAsReadIds;
    List<int64_t> ConversationsRemoveIds;
    List<int64_t> ConversationsMarkAsReadIds = List<int64_t>::New();
};

/// The data of a request for mail that needs an input. `Value` is this input, for example the id of the other player in
/// a conversation.
template <class T>
class MessagesDtoOf : public MessagesDto {
    VANTREL_OBJECT(MessagesDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), MessagesDtoOf, (T), MessagesDto,
    FIELD(Value, "o"))

class BaseMessagesRequest : public GameRequest {
public:
    /// The data that is sent. It is null until the request is sent.
    Ref<MessagesDto> Dto;

protected:
    using GameRequest::GameRequest;
    virtual Ref<MessagesDto> NewDto() const = 0;
    void OnSending() override;
};

template <class T>
class MessagesRequest : public BaseMessagesRequest {
public:
    MessagesRequest(const String& method, const Held<T>& value) : BaseMessagesRequest(method), Value(Clone(value)) {}

    const Held<T> Value;

protected:
    Ref<MessagesDto> NewDto() const override {
        const auto dto = New<MessagesDtoOf<T>>();
        dto->Value = Value;
        return dto;
    }
};
template <>
class MessagesRequest<Void> : public BaseMessagesRequest {
public:
    using BaseMessagesRequest::BaseMessagesRequest;

protected:
    Ref<MessagesDto> NewDto() const override { return New<MessagesDto>(); }
};

class MessageResponse : public GameResponseOf<List<Ref<Message>>> {
protected:
    /// Called if the request has failed, so the server may not know which messages the player has read or removed.
    /// Makes the next request report them again.
    void OnJsonError(const Ref<GameRequest>& request) override;
    bool IsSecret() const noexcept override { return true; }
};

/// Base class of the commands that load mail from the server and add it to the player's mail. `BaseMessageWrapperCmd`
/// runs these commands.
class BaseMessageCmd : public BaseGameCmd {
protected:
    /// Called after the messages were added to the repository.
    virtual void OnStored(UserEditGuard& user, const List<Ref<Message>>& messages) {}
    void Store(const List<Ref<Message>>& messages);
};

template <class Self, class TIn>
class MessageCmd : public CmdRecords<TIn, List<Ref<Message>>, MessagesRequest<TIn>,
                                     GameCmdOf<Self, MessagesRequest<TIn>, MessageResponse, BaseMessageCmd>> {
protected:
    using MessageCmd::CmdRecords::CmdRecords;

private:
    void OnOk(const List<Ref<Message>>& messages) final { this->Store(messages); }
};

}
