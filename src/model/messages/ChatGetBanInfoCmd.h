#pragma once

#include "base/Dictionary.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class BanRoomInfo;

class ChatGetBanInfoInput : public Object {
    VANTREL_OBJECT(ChatGetBanInfoInput)
    List<String> RoomIds;
};

class ChatGetBanInfoOutput : public Object {
    VANTREL_OBJECT(ChatGetBanInfoOutput)
    Dictionary<String, Ref<BanRoomInfo>> RoomsInfo;
};

/// Asks the server whether the player is banned from these rooms. Does nothing if the client has asked recently.
class ChatGetBanInfoCmd : public GameCmd<ChatGetBanInfoCmd, ChatGetBanInfoInput, ChatGetBanInfoOutput> {
public:
    explicit ChatGetBanInfoCmd(const List<String>& roomIds);

protected:
    bool OnStarting() override;
    void OnOk(const Ref<ChatGetBanInfoOutput>& output) override;

private:
    const List<String> _roomIds;
};

}
