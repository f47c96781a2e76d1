#include "model/player/UserGameSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserGameSettings, Object, "Assets.Core.Model.Gameplay.Users.UserGameSettings",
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

}
