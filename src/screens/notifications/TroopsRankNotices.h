#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Parameters of the popup about troops that have reached a new rank, or are ready for their next rank.
class BattleExperienceState : public StateFor<PopupType::BattleExperienceActivatedPopup> {
public:
    const List<int32_t> TroopsTypeIds;
    /// The report of the battle after which the troops are ready for their next rank. If null, the popup is about
    /// troops that have already reached a new rank.
    const std::optional<int64_t> BattleReportId;
    const Action<> OnCloseCallback;

    BattleExperienceState(List<int32_t> troopsTypeIds, std::optional<int64_t> battleReportId, Action<> onClose)
        : TroopsTypeIds(std::move(troopsTypeIds)),
          BattleReportId(battleReportId),
          OnCloseCallback(std::move(onClose)) {}
};

/// Tells the player that the rank of some troops can be raised, or that they have reached a new rank.
class BattleExperienceActivatedPopupContext : public PopupContext<BattleExperienceState> {
    VANTREL_OBJECT(BattleExperienceActivatedPopupContext)
    Child<ContextList<TroopItemContext>> TroopItems;
    BoolProperty HasReport;
    /// The name of the building where the player can raise the rank of the troops.
    StringProperty Building;

    void OnBattleReportClick();
    void OnBuildingClick();
    void OnClosed() override { CurrentState()->OnCloseCallback.SafeInvoke(); }

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    int32_t _buildingTypeId = -1;
};

}
