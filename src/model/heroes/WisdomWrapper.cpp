#include "model/heroes/WisdomWrapper.h"

#include "core/AppModel.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/player/UserGameData.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"

namespace vantrel {

double WisdomWrapperReadOnly::GetBonus(WisdomSkillBonusType bonusType) const {
    const auto& data = GameData().WisdomSkillsData;
    if (!data || data->ActiveWisdomSkills.IsNullOrEmpty() || !AppModel::Settings().Features()->WisdomSkills->Enabled)
        return 0;
    return data->ActiveWisdomSkills.Sum([&](const auto& skill) {
        const auto type = skill->Type();
        if (!type || !type->ProvidedBonuses) return 0;
        const auto bonus =
            type->ProvidedBonuses.FirstOrDefault([&](const auto& each) { return each->Type == bonusType; });
        return bonus ? bonus->Percents : 0;
    });
}

}
