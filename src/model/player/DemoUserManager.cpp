/*
 * Reads the game data and social data of one player from a single JSON text and joins them into
 * the `User` that the manager keeps.
 */
#include "model/player/DemoUserManager.h"

#include "base/Register.h"
#include "core/ModelManager.h"
#include "json/JsonMain.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "services/accounts/UserSocialData.h"

namespace vantrel {

namespace {

class DemoUser : public Object {
    VANTREL_OBJECT(DemoUser)
    Ref<UserGameData> GameData;
    Ref<UserSocialData> SocialData;
};

}

VANTREL_TYPE(DemoUser, Object,
    FIELD(GameData, "g"),
    FIELD(SocialData, "s"))

VANTREL_MANAGER(DemoUser, DemoUserManager)

/// The client can then show the base of this player without a request to the server.
void DemoUserManager::Initialize(const String& userJson, int64_t userId) {
    const auto demo = JsonMain::FromJsonStr<DemoUser>(userJson);
    // The member `User` hides the class of the same name here, so the class needs its namespace.
    const auto user = New<vantrel::User>();
    // The id comes from the caller, because `DemoUser` has no field for it.
    user->Id = userId;
    user->SocialData = demo->SocialData;
    user->GameData = demo->GameData;
    User = user;
    UserId = userId;
}

}
