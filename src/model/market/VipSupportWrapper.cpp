#include "model/market/VipSupportWrapper.h"

#include "model/market/UserVipSupportData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/user/RequestField.h"

namespace vantrel {

std::optional<int64_t> VipSupportWrapperReadOnly::LastVipChatMessageId() const {
    const auto& data = GameData().VipSupportData;
    return data ? data->LastVipChatMessageId : std::nullopt;
}

void VipSupportWrapper::SetLastVipChatMessageId(int64_t id) {
    const auto& data = GameData().VipSupportData;
    if (data) data->LastVipChatMessageId = _unsentId = id;
}

VANTREL_REQUEST_FIELD(LastVipChatMessageId,
    .Purge = [](UserEditGuard& user) { return user.VipSupport().GetLastVipChatMessageIdIfDirty(); },
    .Undo = [](UserEditGuard& user, const auto& id) { user.VipSupport().UndoGetLastVipChatMessageIdIfDirty(id); })

}
