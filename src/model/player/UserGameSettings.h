/*
 * Declares a plain record of settings, whose Update() overwrites the values with the server's and
 * then notifies the settings wrapper.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class UserEditGuard;
// Declaring the underlying type is enough to use the enum as a member below.
enum class SortOrder : int32_t;

/// The settings that the server stores for the player.
class UserGameSettings : public Object {
    VANTREL_OBJECT(UserGameSettings)
    bool SoundsEnabled = false;
    bool MusicEnabled = false;
    bool SlidingSectorEnabled = false;
    bool MapGridEnabled = false;
    bool AnimationEnabled = false;
    bool InteractiveFullScreenMode = false;
    String LocaleName;
    double ZoomValue = 0;
    SortOrder ContactSortOrder{};
    SortOrder RadarSortOrder{};

    void Update(UserEditGuard& user, const Ref<UserGameSettings>& other);
};

}
