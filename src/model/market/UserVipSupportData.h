#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

class UserVipSupportData : public Object {
    VANTREL_OBJECT(UserVipSupportData)
    bool JoinedProgram = false;
    bool ConfirmedCode = false;
    std::optional<int64_t> LastVipChatMessageId;  // id of the last message that the player has read
    std::optional<DateTime> JoinDate;
    bool ChatRoomDropped = false;
    std::optional<bool> HasVipPanelSectorName;
};

}
