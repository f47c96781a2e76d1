#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "model/map/TroopsOrderId.h"
#include "screens/forms/TroopsStates.h"

/// \file
/// What the screens of generals are opened with. `GeneralsCenterState` is in `FeatureStates.h`.

namespace vantrel {

/// `FormType::SendGeneralSelectForm`
class SendGeneralSelectState : public Object {
public:
    int64_t OwnerId = 0;
    /// A `TargetObjectTypeId`; -1 for a monster.
    int32_t TargetObjTypeId = -1;
    std::optional<int64_t> TargetId;
    TroopsOrderId OrderId{};
    TroopsFilterCategories Filter{};
    Action<int64_t> SelectCallback;
    /// 0 for none.
    int64_t MonsterId = 0;
    bool FromGlobalMap = false;
    /// Whose generals there are to choose from; the player's own when absent.
    List<Ref<Unit>> Units;
    bool IsCooperativeAttack = false;
    std::optional<int64_t> CooperativeAttackId;
    /// 0 for the player himself.
    int64_t CooperativeAttackInitiatorId = 0;
    bool IsRecallUnits = false;
};

/// `PopupType::RefreshGeneralEnergyPopup`
class RefreshGeneralEnergyState : public Object {
public:
    Action<> OnOkCallBack;
    bool FromGlobalMap;
    RefreshGeneralEnergyState(Action<> onOk, bool fromGlobalMap) : OnOkCallBack(std::move(onOk)), FromGlobalMap(fromGlobalMap) {}
};

}
