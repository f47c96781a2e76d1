/*
 * Answers questions about wisdom levels by comparing the static skill tree with the player's
 * points, level and active skills. Nothing is stored, so each call reflects the current data. Most
 * functions go through `Data()`, which needs loaded wisdom data.
 */
#include "screens/profile/WisdomHelper.h"

#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "services/text/Localized.h"

namespace vantrel {

static const StaticWisdomSkillsData& Data() { return *StaticData::Current()->WisdomSkillsData; }

/// Returns true if the player has reached a wisdom level, but hasn't chosen a skill of this level yet.
bool WisdomHelper::HasNewWisdomSkill(const UserReadGuard& user) {
    // Fetched as a pointer because `Data()` would dereference it before the null check.
    // `GetLevelsWithSkills` relies on this check having passed.
    const auto data = StaticData::Current()->WisdomSkillsData;
    if (!Features()->WisdomSkills->Enabled || !data || !data->WisdomSkillTree) return false;
    return GetLevelsWithSkills().Any(
        [&](int32_t level) { return level <= user.Wisdom().Level() && !user.Wisdom().IsSkillLevelActive(level); });
}

// The order of the checks matters, since an active skill also meets later conditions. With level 3
// and a last active level of 2, a skill of level 4 is `Locked` (2 + 1 < 4) until a skill of level
// 3 is active.
WisdomState WisdomHelper::GetWisdomState(const UserReadGuard& user, int32_t skillId) {
    if (user.Wisdom().IsSkillActive(skillId)) return WisdomState::Active;
    const int32_t level = Data().GetSkillLevel(skillId);
    if (user.Wisdom().Level() >= level) return WisdomState::Researched;
    return GetLastActiveWisdomLevel(user) + 1 >= level ? WisdomState::NotResearched : WisdomState::Locked;
}

// Compares with the nearest lower level that has skills, so gaps are skipped. The lowest such
// level needs no predecessor.
bool WisdomHelper::GetIfPrevWisdomNeeded(const UserReadGuard& user, int32_t skillId) {
    const auto below =
        GetLevelsWithSkills().Where([level = Data().GetSkillLevel(skillId)](int32_t other) { return other < level; });
    return below.Count() > 0 && GetLastActiveWisdomLevel(user) < below[below.Count() - 1];
}

// Climbs from level 1 until a level is missing or too expensive. If levels need 100, 300 and 600
// points, 350 points give level 2.
int32_t WisdomHelper::GetUserWisdomLevel(const UserReadGuard& user) {
    int32_t reached = 0;
    for (auto next = Data().GetLevel(1); next && user.Wisdom().Points() >= next->WisdomPointsToAchieve;
         next = Data().GetLevel(reached + 1))
        ++reached;
    return reached;
}

bool WisdomHelper::HasDiscount(const UserReadGuard& user) {
    const auto levels = Data().WisdomSkillTree.Keys();
    const auto level = user.Wisdom().Level();
    return levels.Any([=](int32_t other) { return other < level; }) &&
           levels.Any([=](int32_t other) { return other > level; });
}

List<int32_t> WisdomHelper::GetLevelsWithSkills() {
    auto levels = List<int32_t>::New();
    for (const auto& [level, info] : Data().WisdomSkillTree)
        if (!info->Skills.IsNullOrEmpty()) levels.Add(level);
    // `GetIfPrevWisdomNeeded` takes the last element as the highest level, so it depends on this
    // sorting.
    return levels.OrderBy([](int32_t level) { return level; });
}

String WisdomHelper::GetWisdomBonusName(WisdomSkillBonusType type) {
    const auto name =
        type == WisdomSkillBonusType::BunkerCapacity ? String("BunkerTroopsPowerCapacity") : ToString(type);
    // Text keys start in lower case: `BunkerCapacity` ends in "bunkerTroopsPowerCapacity".
    return Localized("forms-userInfo-masteries-bonusType-" + name.Substring(0, 1).ToLower() + name.Substring(1));
}

int32_t WisdomHelper::GetLastActiveWisdomLevel(const UserReadGuard& user) {
    int32_t last = 0;
    for (const auto& level : Data().WisdomSkillTree)
        if (level.Key > last && user.Wisdom().IsSkillLevelActive(level.Key)) last = level.Key;
    return last;
}

bool WisdomHelper::CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel) {
    const int32_t last = GetLastActiveWisdomLevel(user);
    // Without any active skill, the result is true whatever `userLevel` is.
    return last == 0 || last < Data().GetWisdomLevel(userLevel);
}

}
