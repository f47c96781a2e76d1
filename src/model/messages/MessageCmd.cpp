#include "model/messages/MessageCmd.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(MessagesDto, Object,
    FIELD(KnownUserRevision, "r"),
    FIELD(MessagesRemoveIds, "z"),
    FIELD(MessagesMarkAsReadIds, "m"),
    FIELD(ConversationsRemoveIds, "cr"),
    FIELD(ConversationsMarkAsReadIds, "mr"))

/// Fills in the request before it is sent. Each request for mail also tells the server which messages the player has
/// read or removed since the last request. The `Purge...` functions return the ids of these messages and clear their
/// lists, so that the ids are sent only once.
void BaseMessagesRequest::OnSending() {
    Dto = NewDto();
    {  // release the player's state before the request is written
        const auto user = AppModel::EditUser();
        Dto->KnownUserRevision = user.Revision();
        Dto->MessagesMarkAsReadIds = user.Messages().PurgeReadMessages();
        Dto->MessagesRemoveIds = user.Messages().PurgeRemovedMessages();
    }
    Json = JsonMain::ToJsonStr(Dto);
}

/// The request has failed, so the server may not know which messages the player has read or removed. OnSending() has
/// moved their ids into the request. Moves them back, so that the next request contains them.
void MessageResponse::OnJsonError(const Ref<GameRequest>& request) {
    const auto& dto = static_cast<BaseMessagesRequest&>(*request).Dto;
    if (!dto || !AppModel::IsActive()) return;
    const auto user = WaitForUser();
    if (dto->MessagesMarkAsReadIds) user.Messages().UndoPurgeReadMessages(dto->MessagesMarkAsReadIds);
    if (dto->MessagesRemoveIds) user.Messages().UndoPurgeRemovedMessages(dto->MessagesRemoveIds);
    dto->MessagesMarkAsReadIds = nullptr;
    dto->MessagesRemoveIds = nullptr;
}

void BaseMessageCmd::Store(const List<Ref<Message>>& messages) {
    auto user = WaitForUser();
    user.Messages().Repository().Set(user, messages);
    OnStored(user, messages);
}

}
