#pragma once

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class LoginParams;

// The global events that don't belong to a single feature. See `StaticEvent`.

VANTREL_ENUM(UserEditState, int32_t, Unblocked = 0, ClickersBlocked = 1, Blocked = 2)

/// Raised to block or allow actions of the player, for example during a purchase.
struct GlobalEventUserEditStateChanged {
    UserEditState State = UserEditState::Unblocked;
};

/// Raised to start the login again with these parameters.
struct GlobalEventRestartRequest {
    Ref<vantrel::LoginParams> LoginParams;
};

/// Raised just before the session ends. Code that still collects data for the server must send it now.
struct GlobalEventSessionEnding {};

/// Raised when the player has tapped the support button of an error popup.
struct GlobalEventNeedSupport {};

/// Raised for each step of starting the game. Subscribers receive one of these values.
VANTREL_ENUM(GlobalEventGameLoadingProgress, int32_t, CheckCredentials, Authenticating, Authenticated, BundlesLoading,
             BundlesLoadingStarted, SignIn, Redirecting, ModelStarting, ModelStarted, DelayedBundlesLoading,
             MainSceneLoading, SectorSceneLoading, DependenciesBundlesLoadingStarted, ResourcesBundlesLoadingStarted)

}
