/*
 * Links the player's VIP support state to short keys, which must differ from each other.
 */
#include "model/market/UserVipSupportData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserVipSupportData, Object,
    FIELD(JoinedProgram, "j"),
    FIELD(ConfirmedCode, "c"),
    FIELD(LastVipChatMessageId, "v"),
    FIELD(JoinDate, "d"),
    FIELD(ChatRoomDropped, "r"),
    FIELD(HasVipPanelSectorName, "s"))

}
