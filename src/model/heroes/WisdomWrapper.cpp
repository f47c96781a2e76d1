#include "model/heroes/WisdomWrapper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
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

void WisdomWrapper::ChangePoints(int64_t points, int32_t sign) {
    const auto configuration = StaticData::Current()->WisdomSkillsData;
    if (!AppModel::Settings().Features()->WisdomSkills->Enabled || !configuration) return;
    auto& data = GameData().WisdomSkillsData;
    if (!data) {
        data = New<UserWisdomSkillsData>();
        data->ActiveWisdomSkills = List<Ref<UserWisdomSkill>>::New();
    }
    const double bonus = Owner().Effect->GetPowerEffect(EffectTypeId::WisdomPointsBonus);
    data->WisdomPoints += sign * ToInt64(static_cast<double>(points) * (1 + bonus / 100));

    const auto reaches = [&](int32_t level) {
        const auto info = configuration->GetLevel(level);
        return info && data->WisdomPoints >= info->WisdomPointsToAchieve;
    };
    if (sign > 0)
        while (reaches(data->CurrentWisdomLevel + 1)) ++data->CurrentWisdomLevel;
    else
        while (data->CurrentWisdomLevel > 1 && !reaches(data->CurrentWisdomLevel)) --data->CurrentWisdomLevel;
    OnChanged.Enqueue();
}

}
