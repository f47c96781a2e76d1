#pragma once

#include "screens/troops/TroopsContext.h"
#include "screens/troops/TroopsInfoContexts.h"

namespace vantrel {

/// A row of a list of troops, see `TroopInSectorItemParams`. A tap shows them, sends them, or has them come back.
class TroopInSectorItemContext : public SimpleContext {
    VANTREL_OBJECT(TroopInSectorItemContext)
public:
    using Params = TroopInSectorItemParams;

    BoolProperty IsFirstInList;
    // Where a bunker works, they can hide there or come out.
    BoolProperty CanHide, CanLeaveBunker;
    /// They are others', who help the player.
    BoolProperty CanSendHome;
    /// The player may send these away, who aren't his own.
    BoolProperty CanRemove;
    IntProperty UsageTypeId;
    StringProperty Title, Text;
    /// Who leads them; he may be there alone.
    StringProperty Generals;
    Child<TroopsInfoHeaderContext> Info;
    Child<TroopsInfoParametersContext> TroopsParameters;
    /// Of all in the list.
    Child<TroopsInfoParametersContext> GeneralHeaderParameters;
    /// By kinds; empty where nobody may see them.
    Child<vantrel::TroopsContext> TroopsContext;

    static std::optional<int64_t> KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);

    void OnOpenCallback();
    /// A `TroopsOrderId`
    void OnSendTroops(int32_t order);
    void OnReturnAllyTroops();
    void OnReturnCoopAttackTroops();

private:
    void SetUnitInfo(const UserReadGuard& user, const Params& params);
    TroopsFilterSettings GetSettings(std::optional<int64_t> ownerId) const;
    std::optional<int64_t> GetCommonOwner() const;
    void OpenTroopsSendingForm();
    void ReturnTroopsFromExternalBuilding();

    TroopsFilterCategories _filter{};
    TroopsOrderId _order = TroopsOrderId::None;
    int64_t _ownerId = 0;
    int64_t _targetId = 0;
    MapObjectTypeId _targetType{};
    std::optional<int64_t> _unitId;
    std::optional<int32_t> _slotId;
    std::optional<int32_t> _externalSlotId;
    std::optional<int64_t> _attackId;
    bool _isJointAttack = false;
    bool _isClickable = false;
    Ref<const LocationNote> _location;
};

}
