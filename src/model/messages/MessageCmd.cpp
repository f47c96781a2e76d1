#include "model/messages/MessageCmd.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/commands/WaitForUser.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(MessagesDto, Object, "Assets.Core.Model.Gameplay.Messages.MessagesDto",
    FIELD(KnownUserRevision, "r"),
    FIELD(MessagesRemoveIds, "z"),
    FIELD(MessagesMarkAsReadIds, "m"),
    FIELD(ConversationsRemoveIds, "cr"),
    FIELD(ConversationsMarkAsReadIds, "mr"))

/// Fills the request. It also tells the server which messages the player has read or removed.
void BaseMessagesRequest::OnSending() {
    Dto = NewDto();
    {
        const auto user = AppModel::ReadUser();
        Dto->KnownUserRevision = user.Revision();
        Dto->MessagesMarkAsReadIds = user.Messages().PurgeReadMessages();
        Dto->MessagesRemoveIds = user.Messages().PurgeRemovedMessages();
    }
    Json = JsonMain::ToJsonStr(Dto);
}

/// Stores the player's read and removed messages again after a failed request, because the server may not have received
/// them.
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
