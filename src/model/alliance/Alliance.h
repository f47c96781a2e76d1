#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceGameData;
class UserEditGuard;

class Alliance : public Object {
    VANTREL_OBJECT(Alliance)
    int64_t Id = 0;
    String Name;
    int32_t SegmentId = 0;  // the segment of the game server that handles requests about this alliance
    int32_t RatingLevelPos = 0;
    double RatingValue = 0;
    Ref<AllianceGameData> GameData;

    void Update(UserEditGuard& user, const Ref<Alliance>& other);
};

}
