/*
 * Registers the player's wisdom level, points and active skills, and takes over newer versions of
 * them as a whole, without merging skill by skill.
 */
#include "model/heroes/UserWisdomSkillsData.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserWisdomSkill, Object,
    FIELD(Id, "i"))

VANTREL_TYPE(UserWisdomSkillsData, Object,
    FIELD(CurrentWisdomLevel, "l"),
    FIELD(WisdomPoints, "w"),
    FIELD(ActiveWisdomSkills, "s"))

Ref<const WisdomSkill> UserWisdomSkill::Type() const {
    const auto configuration = StaticData::Current()->WisdomSkillsData;
    // The lookup runs until it finds a type, which later calls reuse.
    if (!_type && configuration) _type = configuration->GetSkill(Id);
    return _type;
}

void UserWisdomSkillsData::Update(UserEditGuard& user, const Ref<UserWisdomSkillsData>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
    // Notify after the copy, even if nothing differs.
    user.Wisdom().OnChanged.Enqueue();
}

}
