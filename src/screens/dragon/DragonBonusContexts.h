#pragma once

#include <optional>

#include "screens/controls/DragonResourcesContext.h"

namespace vantrel {

class AbilityType;

/// A slot for one of the dragon's abilities. Shows the bonus of the ability.
class DragonBonusListItemContext : public Context {
    VANTREL_OBJECT(DragonBonusListItemContext)
    VANTREL_NESTED_ENUM(DragonAbilityState, int32_t, Empty = 0, Locked = 1, Selected = 2)

    struct State {
        bool IsLocked = false;
        int32_t TypeId = 0;  // 0 if the slot is empty
        /// The level of the ability to show. Null shows the level that the dragon has reached.
        std::optional<int32_t> Level;
    };

    IntProperty AbilityState;
    IntProperty AbilityId;
    StringProperty Name;
    BoolProperty IsVip;
    IntProperty Level;
    IntProperty EffectTypeId;
    StringProperty BonusValue;  // with its sign, for example "+5%"
    /// The type id of the troops that the ability brings, or 0.
    int32_t BonusTroopId = 0;

    void Set(const UserReadGuard& user, const State& state);
    void OnOpenAbility();

private:
    void ShowBonus(const AbilityType& type);
};

/// Like `DragonBonusListItemContext`, but for screens where the player selects or compares abilities.
class DragonBonusSelectionListItemContext : public DragonBonusListItemContext {
    VANTREL_OBJECT(DragonBonusSelectionListItemContext)
    StringProperty TroopName;
    Child<DragonResourcesContext> ActivationPrice;
    // `IsSelected`, `IsLocked` and `OnSelect` are set by the screen that contains this item.
    BoolProperty IsSelected, IsLocked;
    Action<const Ref<DragonBonusSelectionListItemContext>&> OnSelect;

    void Set(const UserReadGuard& user, const State& state);
    void OnSelectCallback() { OnSelect.SafeInvoke(Ref(this)); }
};

}
