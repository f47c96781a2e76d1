/*
 * Names wisdom bonuses and finds out how far the player has come in the wisdom skill tree, which
 * decides whether a level-up shows wisdom skills.
 */
#include "screens/rules/WisdomHelper.h"

#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/text/Localizer.h"

namespace vantrel {

String WisdomHelper::GetWisdomBonusName(WisdomSkillBonusType type) {
    const auto name = type == WisdomSkillBonusType::BunkerCapacity ? String("BunkerTroopsPowerCapacity") : ToString(type);
    // Keys start in lower case, so the bunker bonus ends in "bunkerTroopsPowerCapacity".
    return Localizer::Instance()->Localize("forms-userInfo-masteries-bonusType-" + name.Substring(0, 1).ToLower() + name.Substring(1));
}

int32_t WisdomHelper::GetLastActiveWisdomLevel(const UserReadGuard& user) {
    int32_t last = 0;
    // Keeps the highest active level, whatever the order of the tree.
    for (const auto& level : StaticData::Current()->WisdomSkillsData->WisdomSkillTree)
        if (level.Key > last && user.Wisdom().IsSkillLevelActive(level.Key)) last = level.Key;
    return last;
}

bool WisdomHelper::CanBeShownInLevelUp(const UserReadGuard& user, int32_t userLevel) {
    const int32_t last = GetLastActiveWisdomLevel(user);
    // With level 2 active, a player level that maps to 3 qualifies, but one that maps to 2
    // doesn't.
    return last == 0 || last < StaticData::Current()->WisdomSkillsData->GetWisdomLevel(userLevel);
}

}
