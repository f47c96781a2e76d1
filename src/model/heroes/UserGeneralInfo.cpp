#include "model/heroes/UserGeneralInfo.h"

#include "base/Register.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserVantrelDataGeneral, Object,
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(Rarity, "r"),
    FIELD(Element, "e"),
    FIELD(Rank, "k"),
    FIELD(AwakeningLevel, "a"),
    FIELD(Level, "l"),
    FIELD(SkillLevels, "s"))

VANTREL_TYPE(UserGeneralInfo, UserVantrelDataGeneral,
    FIELD(Experience, "x"),
    FIELD(OriginalDeadFrom, "o"),
    FIELD(DeadFrom, "f"),
    FIELD(DeadUntil, "d"))

int32_t UserGeneralInfo::OldLevel() {
    if (!_oldLevel) _oldLevel = Level;
    return *_oldLevel;
}

/// Merges a newer version of the general from the server. Remembers the old level, so that screens can announce the new
/// one.
void UserGeneralInfo::Update(UserEditGuard& user, const Ref<UserGeneralInfo>& other) {
    const bool isOnNewLevel = Level != other->Level;
    if (isOnNewLevel) SetOldLevel(Level);
    UpdatableUtils::CopyMembers(*this, *other);
    if (isOnNewLevel) user.Generals().OnChanged.Enqueue();
}

}
