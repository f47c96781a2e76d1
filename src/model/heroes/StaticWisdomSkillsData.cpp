#include "model/heroes/StaticWisdomSkillsData.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/config/StaticUserLevelData.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(WisdomSkillBonusInfo, Object, "Assets.Core.Model.Gameplay.Heroes.WisdomSkillBonusInfo",
    FIELD(Type, "t"),
    FIELD(Percents, "p"))

VANTREL_TYPE(WisdomSkillVisualData, Object, "Assets.Core.Model.Gameplay.Heroes.WisdomSkillVisualData",
    FIELD(Description, "d"))

VANTREL_TYPE(WisdomSkill, Object, "Assets.Core.Model.Gameplay.Heroes.WisdomSkill",
    FIELD(Id, "i"),
    FIELD(ProvidedBonuses, "b"),
    FIELD(VisualData, "v"))

VANTREL_TYPE(WisdomLevel, Object, "Assets.Core.Model.Gameplay.Heroes.WisdomLevel",
    FIELD(Skills, "w"),
    FIELD(WisdomPointsToAchieve, "p"),
    FIELD(Price, "r"))

VANTREL_TYPE(StaticWisdomSkillsData, Object, "Assets.Core.Model.Gameplay.Heroes.StaticWisdomSkillsData",
    FIELD(WisdomSkillTree, "t"))

/// Creates the lookup tables for wisdom skills and levels. One table contains the wisdom level that belongs to each
/// player level. The player gets wisdom points together with experience points, so this is the highest wisdom level
/// that requires no more points than the player level.
void StaticWisdomSkillsData::Cache(const Ref<const StaticUserLevelData>& userLevels) {
    _skillsById = Dictionary<int32_t, Ref<const WisdomSkill>>::New();
    _levelBySkillId = Dictionary<int32_t, int32_t>::New();
    _wisdomLevelByUserLevel = Dictionary<int32_t, int32_t>::New();
    _userLevelByWisdomLevel = Dictionary<int32_t, int32_t>::New();
    for (const auto& [wisdomLevel, levelInfo] : WisdomSkillTree) {
        if (!levelInfo->Skills) continue;
        for (const auto& skill : levelInfo->Skills) {
            _skillsById.Add(skill->Id, skill);
            _levelBySkillId.Add(skill->Id, wisdomLevel);
        }
    }
    if (!userLevels) return;
    int32_t userLevel = 0;
    for (const int32_t points : userLevels->PointsForLevel) {
        ++userLevel;
        int32_t reachedWisdomLevel = 1;
        for (const auto& [wisdomLevel, levelInfo] : WisdomSkillTree) {
            if (levelInfo->WisdomPointsToAchieve > points) break;
            reachedWisdomLevel = wisdomLevel;
        }
        _wisdomLevelByUserLevel.Add(userLevel, reachedWisdomLevel);
        _userLevelByWisdomLevel.TryAdd(reachedWisdomLevel, userLevel);  // keeps the lowest level of the player
    }
}

int32_t StaticWisdomSkillsData::GetSkillLevel(int32_t id) const {
    const int32_t* level = _levelBySkillId.Find(id);
    return level ? *level : throw ArgumentException("WisowmSkill id not found");
}

int32_t StaticWisdomSkillsData::GetUserLevel(int32_t wisdomLevel) const {
    const int32_t* level = _userLevelByWisdomLevel.Find(wisdomLevel);
    return level ? *level : throw ArgumentException("Wrong wisdom level");
}

int32_t StaticWisdomSkillsData::GetWisdomLevel(int32_t userLevel) const {
    const int32_t* level = _wisdomLevelByUserLevel.Find(userLevel);
    return level ? *level : throw ArgumentException("Wrong user level");
}

}
