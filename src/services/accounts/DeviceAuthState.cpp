/*
 * Registers the tree of accounts stored for the device: DeviceAuthState maps a world's id to a
 * ClusterBlock, which holds up to two DeviceUser objects, each with its sets of credentials.
 */
#include "services/accounts/DeviceAuthState.h"

#include "base/Register.h"
#include "services/settings/GameCluster.h"

namespace vantrel {

// These keys are also used in the preferences. If one changes, accounts saved under the old key
// are no longer found. "gp" has two letters because "g" already belongs to GlobalCredentials.
VANTREL_TYPE(PrimaryCredentials, Object,
    FIELD(Id, "i"),
    FIELD(AuthKey, "a"))

VANTREL_TYPE(GlobalAuthCredentials, Object,
    FIELD(Email, "e"),
    FIELD(Password, "p"))

VANTREL_TYPE(GlobalAuthPortalCredentials, Object,
    FIELD(PortalAppId, "a"),
    FIELD(PortalToken, "t"),
    FIELD(PortalLogin, "l"))

VANTREL_TYPE(FacebookCredentials, Object,
    FIELD(UserId, "i"),
    FIELD(AccessToken, "a"))

VANTREL_TYPE(ViberCredentials, Object,
    FIELD(UserId, "i"),
    FIELD(AccessToken, "a"))

VANTREL_TYPE(AppleCredentials, Object,
    FIELD(PlayerId, "p"),
    FIELD(IdToken, "it"))

VANTREL_TYPE(DeviceUser, Object,
    FIELD(Credentials, "c"),
    FIELD(GlobalCredentials, "g"),
    FIELD(FacebookCredentials, "f"),
    FIELD(ViberCredentials, "v"),
    FIELD(GlobalCredentialsPortal, "gp"),
    FIELD(AppleCredentials, "a"))

VANTREL_TYPE(ClusterBlock, Object,
    FIELD(Guest, "g"),
    FIELD(NonGuest, "n"),
    FIELD(ClusterHash, "h"),
    FIELD(Cluster, "c"),
    FIELD(TransparentData, "t"))

VANTREL_TYPE(DeviceAuthState, Object,
    FIELD(ClusterIdToBlock, "u"),
    FIELD(CurrentClusterId, "c"),
    FIELD(TransparentData, "t"))

}
