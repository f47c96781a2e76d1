#include "model/market/UserVipSupportData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserVipSupportData, Object, "Assets.Core.Model.Gameplay.VipSupport.UserVipSupportData",
    FIELD(JoinedProgram, "j"),
    FIELD(ConfirmedCode, "c"),
    FIELD(LastVipChatMessageId, "v"),
    FIELD(JoinDate, "d"),
    FIELD(ChatRoomDropped, "r"),
    FIELD(HasVipPanelSectorName, "s"))

}
