#pragma once

#include "base/Action.h"
#include "base/Object.h"

/// \file
/// What the screens of generals are opened with. `GeneralsCenterState` is in `FeatureStates.h`,
/// `SendGeneralSelectState` in `TroopsStates.h`.

namespace vantrel {

enum class GeneralInfoState : int32_t;

/// `PopupType::GeneralBusyPopup`: a dead one is needed.
class GeneralBusyState : public Object {
public:
    int64_t GeneralId;
    Action<> OnAvailableCallback;  // once he is alive
    GeneralBusyState(int64_t generalId, Action<> onAvailable)
        : GeneralId(generalId), OnAvailableCallback(std::move(onAvailable)) {}
};

/// `PopupType::GeneralsActivityPopup`: what has become of him.
class GeneralActivityState : public Object {
public:
    int64_t GeneralId;
    GeneralInfoState InfoState;
    GeneralActivityState(int64_t generalId, GeneralInfoState infoState) : GeneralId(generalId), InfoState(infoState) {}
};

/// `PopupType::GeneralSkillLevelUpPopup`
class GeneralSkillLevelUpState : public Object {
public:
    int64_t GeneralId;
    int32_t ChangedSkillType;
    GeneralSkillLevelUpState(int64_t generalId, int32_t skillType)
        : GeneralId(generalId), ChangedSkillType(skillType) {}
};

/// `PopupType::RefreshGeneralEnergyPopup`
class RefreshGeneralEnergyState : public Object {
public:
    Action<> OnOkCallBack;
    bool FromGlobalMap;
    RefreshGeneralEnergyState(Action<> onOk, bool fromGlobalMap)
        : OnOkCallBack(std::move(onOk)), FromGlobalMap(fromGlobalMap) {}
};

}
