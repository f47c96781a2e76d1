#pragma once

#include "base/Enum.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class LoginParams;

// The records of the global events (see `StaticEvent`) that belong to no single feature.

VANTREL_ENUM(UserEditState, int32_t, Unblocked = 0, ClickersBlocked = 1, Blocked = 2)

/// Whether the player may act while an action of his is on its way.
struct GlobalEventUserEditStateChanged {
    UserEditState State = UserEditState::Unblocked;
};

/// The login starts anew, with these parameters.
struct GlobalEventRestartRequest {
    Ref<vantrel::LoginParams> LoginParams;
};

/// The session is about to end: whoever still gathers what he will send sends it now.
struct GlobalEventSessionEnding {};

/// The player asked for support in an error popup.
struct GlobalEventNeedSupport {};

/// How far the start of the game has come. The record is the value itself.
VANTREL_ENUM(GlobalEventGameLoadingProgress, int32_t, CheckCredentials, Authenticating, Authenticated, BundlesLoading,
             BundlesLoadingStarted, SignIn, Redirecting, ModelStarting, ModelStarted, DelayedBundlesLoading,
             MainSceneLoading, SectorSceneLoading, DependenciesBundlesLoadingStarted, ResourcesBundlesLoadingStarted)

/// What the screens show of a global mission.
class GlobalMissionUiData : public Object {
    VANTREL_OBJECT(GlobalMissionUiData)
    String ObjectName;
    String ObjectDescription;
    String ObjectPictureUrl;
};

}
