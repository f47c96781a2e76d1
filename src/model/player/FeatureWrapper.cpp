/*
 * Follows the owner's pointers anew on each call, so a replaced `GameData` is seen at once.
 */
#include "model/player/FeatureWrapper.h"

#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"

namespace vantrel {

User& FeatureWrapper::User() const { return *_owner.User; }
UserGameData& FeatureWrapper::GameData() const { return *_owner.User->GameData; }

}
