#include "model/market/VipWrapper.h"

#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/market/UserVipData.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"

namespace vantrel {

bool VipWrapperReadOnly::HasData() const { return GameData().VipData != nullptr; }

Ref<const VipLevelInfo> VipWrapperReadOnly::ActiveLevel() const {
    const auto& data = GameData().VipData;
    const auto configuration = StaticData::Current();
    return data && data->ActiveState && configuration->VipData ? configuration->VipData->GetVipLevelInfo(data->VipLevel)
                                                               : nullptr;
}

int32_t VipWrapperReadOnly::GetCaravanCapacityBonus() const {
    const auto level = ActiveLevel();
    return level ? level->CaravanCapacityBonus : 0;
}

int32_t VipWrapperReadOnly::GetRobberyCounterBonus() const {
    const auto level = ActiveLevel();
    return level ? level->RobberyCountBonus : 0;
}

Ref<Resources> VipWrapperReadOnly::GetResourcesMiningBonus() const {
    const auto level = ActiveLevel();
    if (!level) return nullptr;
    return Resources::FromTUM(level->TitaniteProductionAcceleration, level->UraniumProductionAcceleration,
                              level->CreditsProductionAcceleration);
}

double VipWrapperReadOnly::GetFreeBoostMinutesDelta() const {
    const auto level = ActiveLevel();
    return level ? level->FreeBoostMinutesDelta : 0;
}

void VipWrapper::SetActiveState(const Ref<VipState>& state) {
    GameData().VipData->ActiveState = state;
    VipActiveStateChanged.Enqueue();
}

}
