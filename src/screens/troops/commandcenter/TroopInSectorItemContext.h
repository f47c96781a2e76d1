#pragma once

#include "screens/troops/TroopsContext.h"
#include "screens/troops/TroopsInfoContexts.h"

namespace vantrel {

/// A row for the troops in one location. The player can view them, send them or call them back.
/// `TroopInSectorItemParams` describes what a row can contain.
class TroopInSectorItemContext : public Context {
    VANTREL_OBJECT(TroopInSectorItemContext)
public:
    using Params = TroopInSectorItemParams;

    BoolProperty IsFirstInList;
    // `CanHide` is true if the player can send the troops into the bunker, and `CanLeaveBunker` if the player can call
    // them out of it.
    BoolProperty CanHide, CanLeaveBunker;
    /// True if these are troops of another player who helps. The player can send them home.
    BoolProperty CanSendHome;
    /// True if these are the player's own troops at another place, and the player can call back some of them.
    BoolProperty CanRecall;
    /// True if the player may remove these troops of allies from the player's own joint attack.
    BoolProperty CanRemove;
    IntProperty UsageTypeId;
    StringProperty Title, Text;
    /// The names and levels of the generals. Generals can also be at a location without troops.
    StringProperty Generals;
    Child<TroopsInfoHeaderContext> Info;
    Child<TroopsInfoParametersContext> TroopsParameters;
    /// The number and the power of all troops in the list. `General` means "total" here.
    Child<TroopsInfoParametersContext> GeneralHeaderParameters;
    /// The troops by type. Empty if the player isn't allowed to see them.
    Child<vantrel::TroopsContext> TroopsContext;

    static std::optional<int64_t> KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);

    void OnOpenCallback();
    /// Opens the screen for sending troops. `order` is a `TroopsOrderId`.
    void OnSendTroops(int32_t order);
    void OnReturnAllyTroops();
    void OnReturnCoopAttackTroops();

private:
    void SetIds(const UserReadGuard& user, const Params& params);
    void ShowGenerals(const UserReadGuard& user, const Ref<Unit>& unit);
    void ShowContent(const UserReadGuard& user, const Params& params);
    void ShowActions(const UserReadGuard& user, const Params& params);
    void ShowTotal(const UserReadGuard& user, const std::optional<Params::GeneralTroopsParameters>& total);
    void SetUnitInfo(const UserReadGuard& user, const Params& params);
    void ShowPowerOf(const UserReadGuard& user, const Unit& unit);
    TroopsFilterSettings GetSettings(std::optional<int64_t> ownerId) const;
    std::optional<int64_t> GetSingleOwner() const;
    void OpenTroopsSendingForm();
    void ReturnTroopsFromExternalBuilding();

    TroopsFilterCategories _filter{};
    TroopsOrderId _order = TroopsOrderId::None;
    int64_t _ownerId = 0;
    int64_t _targetId = 0;
    MapObjectTypeId _targetType{};
    std::optional<int64_t> _unitId;
    std::optional<int32_t> _towerSlotId;
    std::optional<int32_t> _outpostSlotId;
    std::optional<int64_t> _attackId;
    bool _isJointAttack = false;
    bool _isClickable = false;
    Ref<const LocationNote> _location;
};

}
