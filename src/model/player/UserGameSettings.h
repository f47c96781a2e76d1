#pragma once

#include "base/Object.h"
#include "base/String.h"
#include "model/player/SortOrder.h"

namespace vantrel {

/// Options that go with the player from device to device.
class UserGameSettings : public Object {
    VANTREL_OBJECT(UserGameSettings)
    bool SoundsEnabled = false;
    bool MusicEnabled = false;
    bool SlidingSectorEnabled = false;
    bool MapGridEnabled = false;
    bool AnimationEnabled = false;
    bool InteractiveFullScreenMode = false;
    /// Absent until the player has chosen a language.
    String LocaleName;
    double ZoomValue = 0;
    SortOrder ContactSortOrder{};
    SortOrder RadarSortOrder{};
};

}
