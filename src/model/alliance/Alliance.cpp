/*
 * Maps an alliance to short field keys, and merges newer data into an existing alliance.
 */
#include "model/alliance/Alliance.h"

#include "base/Register.h"
#include "model/alliance/AllianceGameData.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(Alliance, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(SegmentId, "s"),
    FIELD(RatingLevelPos, "p"),
    FIELD(RatingValue, "v"),
    FIELD(GameData, "d"))

void Alliance::Update(UserEditGuard& user, const Ref<Alliance>& other) {
    // CopyMembers() also overwrites `GameData`. Keep the current object and put it back, so that
    // it is updated in place.
    const auto gameData = GameData;
    UpdatableUtils::CopyMembers(*this, *other);
    GameData = gameData;
    UpdatableUtils::Update(user, GameData, other->GameData);
}

}
