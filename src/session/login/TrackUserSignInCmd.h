#pragma once

#include "base/Enum.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class ClientInfo;

VANTREL_ENUM(MobileLoginType, int32_t, None = 0, Guest = 1, Facebook = 2)

class TrackUserSignInInput : public Object {
    VANTREL_OBJECT(TrackUserSignInInput)
    String UrlParams;
    String DeviceType;
    MobileLoginType LoginType = MobileLoginType::None;
    Ref<vantrel::ClientInfo> ClientInfo;
    String Referrer;  // the source from which the player has found the game
};

/// Reports the advertising id and other data about the device to the game server. Sent if the device has provided this
/// id only after the sign-in.
class TrackUserSignInCmd : public GameCmd<TrackUserSignInCmd, TrackUserSignInInput, Void> {
public:
    TrackUserSignInCmd(const String& urlParams, const String& advertisingId);
};

}
