/*
 * Registers the player's skills and skill points, and merges newer versions of them.
 * UserSkillData::Update() pairs skills by TypeId. Known skills go through Skill::Update(), which
 * reports a new level, while added and removed skills are reported by the list's own callback.
 */
#include "model/heroes/UserSkillData.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSkillData.h"
#include "model/heroes/ResearchNotifications.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(Skill, Object,
    FIELD(TypeId, "t"),
    FIELD(ConstructionInfo, "c"))

VANTREL_TYPE(UserSkillData, Object,
    FIELD(Skills, "s"),
    FIELD(SkillPoints, "p"),
    FIELD(PointDiscardsCount, "d"))

/// Merges a newer version of the skill from the server. Tells the player if the level has changed.
void Skill::Update(UserEditGuard& user, const Ref<Skill>& other) {
    // Compare before ConstructionInfo is merged, because Level() reads it. Any difference counts,
    // so a drop from level 5 to 0 is also reported.
    if (Level() != other->Level()) {
        user.Notifications().Enqueue(New<SkillResearchedNotification>(UserRef(user, Ref(this))));
        user.Skills().OnChanged.Enqueue(Ref(this));
    }
    UpdatableUtils::Update(user, ConstructionInfo, other->ConstructionInfo);
}

void UserSkillData::Update(UserEditGuard& user, const Ref<UserSkillData>& other) {
    const auto changed = [](UserEditGuard& user, const auto& skill) { user.Skills().OnChanged.Enqueue(skill); };
    SkillPoints = other->SkillPoints;
    PointDiscardsCount = other->PointDiscardsCount;
    UpdatableUtils::UpdateAll(user, Skills, other->Skills, &Skill::TypeId, changed, changed);
}

int32_t Skill::Level() const { return ConstructionInfo ? ConstructionInfo->Level : 0; }

// Without ConstructionInfo the result is false and no type is looked up. If the type has 10
// levels, only level 10 gives true.
bool Skill::IsMaxLevel() const { return ConstructionInfo && Level() == SkillType()->LevelsCount(); }

Ref<const SkillType> Skill::SkillType() const {
    const auto configuration = StaticData::Current()->SkillData;
    // Only a found type is cached, so the search is repeated after a null result.
    if (!_type && configuration) _type = configuration->GetSkillType(TypeId);
    return _type;
}

}
