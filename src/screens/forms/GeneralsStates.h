#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of generals. `GeneralsCenterState` is in `FeatureStates.h` and
/// `SendGeneralSelectState` is in `TroopsStates.h`.

namespace vantrel {

enum class GeneralInfoState : int32_t;

/// Opens the popup that offers to revive a dead general.
class GeneralBusyState : public StateFor<PopupType::GeneralBusyPopup> {
public:
    int64_t GeneralId;
    Action<> OnAvailableCallback;  // called when the general is alive again
    GeneralBusyState(int64_t generalId, Action<> onAvailable)
        : GeneralId(generalId), OnAvailableCallback(std::move(onAvailable)) {}
};

/// Opens the popup that announces that the player has a new general, or that a general has become stronger.
class GeneralActivityState : public StateFor<PopupType::GeneralsActivityPopup> {
public:
    int64_t GeneralId;
    GeneralInfoState InfoState;
    GeneralActivityState(int64_t generalId, GeneralInfoState infoState) : GeneralId(generalId), InfoState(infoState) {}
};

/// Opens the popup that announces that a skill of a general has reached a higher level.
class GeneralSkillLevelUpState : public StateFor<PopupType::GeneralSkillLevelUpPopup> {
public:
    int64_t GeneralId;
    int32_t ChangedSkillType;
    GeneralSkillLevelUpState(int64_t generalId, int32_t skillType)
        : GeneralId(generalId), ChangedSkillType(skillType) {}
};

/// Opens the popup where the player refills the energy for fights against monsters.
class RefreshGeneralEnergyState : public StateFor<PopupType::RefreshGeneralEnergyPopup> {
public:
    Action<> OnOkCallBack;
    bool FromGlobalMap;
    RefreshGeneralEnergyState(Action<> onOk, bool fromGlobalMap)
        : OnOkCallBack(std::move(onOk)), FromGlobalMap(fromGlobalMap) {}
};

}
