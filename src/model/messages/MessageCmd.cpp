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

void MessageResponse::OnJsonError(const Ref<GameRequest>& request) {
    const auto& dto = static_cast<BaseMessagesRequest&>(*request).Dto;
    if (!dto || !AppModel::IsActive()) return;
    const auto user = WaitForUser();
    if (const auto read = std::exchange(dto->MessagesMarkAsReadIds, nullptr))
        user.Messages().UndoPurgeReadMessages(read);
    if (const auto removed = std::exchange(dto->MessagesRemoveIds, nullptr))
        user.Messages().UndoPurgeRemovedMessages(removed);
}

void BaseMessageCmd::Store(const List<Ref<Message>>& messages) {
    auto user = WaitForUser();
    user.Messages().Repository().Set(user, messages);
    OnStored(user, messages);
}

}
