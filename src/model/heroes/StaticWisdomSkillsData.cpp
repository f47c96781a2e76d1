#include "model/heroes/StaticWisdomSkillsData.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/config/StaticUserLevelData.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(WisdomSkillBonusInfo, Object,
    FIELD(Type, "t"),
    FIELD(Percents, "p"))

VANTREL_TYPE(WisdomSkillVisualData, Object,
    FIELD(Description, "d"))

VANTREL_TYPE(WisdomSkill, Object,
    FIELD(Id, "i"),
    FIELD(ProvidedBonuses, "b"),
    FIELD(VisualData, "v"))

VANTREL_TYPE(WisdomLevel, Object,
    FIELD(Skills, "w"),
    FIELD(WisdomPointsToAchieve, "p"),
    FIELD(Price, "r"))

VANTREL_TYPE(StaticWisdomSkillsData, Object,
    FIELD(WisdomSkillTree, "t"))

/// Returns the highest wisdom level that a player with this number of wisdom points has reached.
static int32_t GetReachedLevel(const Dictionary<int32_t, Ref<const WisdomLevel>>& levels, int32_t points) {
    int32_t reachedLevel = 1;
    for (const auto& [level, info] : levels) {
        if (info->WisdomPointsToAchieve > points) break;
        reachedLevel = level;
    }
    return reachedLevel;
}

/// Two of the tables show which wisdom level belongs to a player level.
///
/// Experience points raise the player's level. The player also gets a wisdom point for each experience point, and
/// wisdom points raise the wisdom level. For example, if player level 10 requires 500 experience points, the player
/// then also has 500 wisdom points. If these are enough for wisdom level 3, wisdom level 3 belongs to player level 10.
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
        const int32_t wisdomLevel = GetReachedLevel(WisdomSkillTree, points);
        _wisdomLevelByUserLevel.Add(userLevel, wisdomLevel);
        // Several player levels can belong to one wisdom level. TryAdd() stores only the first and lowest of them.
        _userLevelByWisdomLevel.TryAdd(wisdomLevel, userLevel);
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
