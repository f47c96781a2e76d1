#pragma once

#include "base/Action.h"
#include "base/Object.h"

/// \file
/// What the screens of generals are opened with. `GeneralsCenterState` is in `FeatureStates.h`, `SendGeneralSelectState` in `TroopsStates.h`.

namespace vantrel {

/// `PopupType::RefreshGeneralEnergyPopup`
class RefreshGeneralEnergyState : public Object {
public:
    Action<> OnOkCallBack;
    bool FromGlobalMap;
    RefreshGeneralEnergyState(Action<> onOk, bool fromGlobalMap) : OnOkCallBack(std::move(onOk)), FromGlobalMap(fromGlobalMap) {}
};

}
