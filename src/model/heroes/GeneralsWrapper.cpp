#include "model/heroes/GeneralsWrapper.h"

#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

Ref<UserGeneralInfo> GeneralsWrapperReadOnly::Get(int64_t id) const {
    const auto& data = GameData().GeneralsData;
    if (!data || !data->GeneralCollection) return nullptr;
    return data->GeneralCollection.FirstOrDefault([&](const auto& general) { return general->Id == id; });
}

List<int64_t> GeneralsWrapperReadOnly::ActiveGenerals() const {
    const auto& data = GameData().GeneralsData;
    return data && data->CurrentActiveGenerals ? data->CurrentActiveGenerals : List<int64_t>::New();
}

double GeneralsWrapperReadOnly::GetGeneralPower(const UserVantrelDataGeneral& general,
                                                GeneralSkillTypeId skillType) const {
    const auto configuration = StaticData::Current()->GeneralsData;
    const auto skill = static_cast<int32_t>(skillType);
    const auto typeId = static_cast<int32_t>(general.TypeId);
    const int32_t index = configuration->GetType(typeId)->SkillTypes.IndexOf(skill);
    if (index < 0) return 0;
    const auto level = configuration->GetLevel(typeId, general.Rarity, general.Rank, general.Level);
    const double awakening = configuration->AwakeningBonusByLevel[general.AwakeningLevel];
    const int32_t sharpened = general.SkillLevels ? general.SkillLevels.GetValueOrDefault(skill) : 0;
    return level->SkillPowers[index] * (awakening + 100) / 100 *
           (configuration->SkillsSharpeningByLevel[sharpened] + 100) / 100;
}

}
