/*
 * Registers the settings with their JSON names and merges the server's copy into the existing
 * object.
 */
#include "model/player/UserGameSettings.h"

#include "base/Register.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "services/settings/SortOrder.h"

namespace vantrel {

VANTREL_TYPE(UserGameSettings, Object,
    FIELD(SoundsEnabled, "s"),
    FIELD(MusicEnabled, "m"),
    FIELD(SlidingSectorEnabled, "l"),
    FIELD(MapGridEnabled, "g"),
    FIELD(AnimationEnabled, "a"),
    FIELD(InteractiveFullScreenMode, "f"),
    FIELD(LocaleName, "c"),
    FIELD(ZoomValue, "z"),
    FIELD(ContactSortOrder, "o"),
    FIELD(RadarSortOrder, "r"))

void UserGameSettings::Update(UserEditGuard& user, const Ref<UserGameSettings>& other) {
    // Unlike UserCommonData::Update(), this keeps none of the client's values.
    UpdatableUtils::CopyMembers(*this, *other);
    // Raised here, since MergeUserRecord() leaves it to records with their own Update().
    user.GameSettings().OnChanged.Enqueue();
}

}
