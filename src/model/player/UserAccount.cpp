#include "model/player/UserAccount.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "platform/achievements/IAchievementsPlugin.h"

namespace vantrel {

VANTREL_TYPE(UserAccount, Object,
    FIELD(Level, "l"),
    FIELD(Resources, "r"),
    FIELD(Experience, "x"),
    FIELD(LevelUpPoints, "v"),
    FIELD(PriorityResourceTypeId, "q"))

/// Replaces the player's level, experience and resources by a newer version from the server. If the level has changed,
/// a popup will show this, and the player's public data are updated too.
void UserAccount::Update(UserEditGuard& user, const Ref<UserAccount>& other) {
    auto& experience = user.Experience();
    if (Level != other->Level) experience.RememberOldLevel(user, Level);  // for the popup
    Resources = other->Resources;
    LevelUpPoints = other->LevelUpPoints;
    PriorityResourceTypeId = other->PriorityResourceTypeId;
    const bool hasExperienceChanged = UpdatableUtils::Update(Experience, other->Experience);
    const bool hasLevelChanged = UpdatableUtils::Update(Level, other->Level);

    if (hasExperienceChanged || hasLevelChanged) {
        ReportScores({{static_cast<int32_t>(Boards::Experience), Experience}});  // for the device's leaderboard
        experience.OnChanged.Enqueue();
    }
    if (hasLevelChanged) {
        AppModel::UserNotes().UpdateLevel(user.Id(), Level);
        experience.OnLevelChanged.Enqueue();
    }
}

}
