#pragma once

#include <optional>

#include "screens/controls/DragonResourcesContext.h"

namespace vantrel {

/// A place for one of the dragon's abilities, with what that gives.
class DragonBonusListItemContext : public SimpleContext {
    VANTREL_OBJECT(DragonBonusListItemContext)
    VANTREL_NESTED_ENUM(DragonAbilityState, int32_t, Empty = 0, Locked = 1, Selected = 2)

    struct State {
        bool IsLocked = false;
        int32_t TypeId = 0;  // 0 for none
        /// In place of the level that the dragon has reached.
        std::optional<int32_t> Level;
    };

    IntProperty AbilityState;
    IntProperty AbilityId;
    StringProperty Name;
    BoolProperty IsVip;
    IntProperty Level;
    IntProperty EffectTypeId;
    DoubleProperty BonusValue;
    /// Whom it brings, if that is what it does.
    int32_t BonusTroopId = 0;

    void Set(const UserReadGuard& user, const State& state);
    void OnOpenAbility();
};

/// The same where the player chooses, or compares.
class DragonBonusSelectionListItemContext : public DragonBonusListItemContext {
    VANTREL_OBJECT(DragonBonusSelectionListItemContext)
    StringProperty TroopName;
    Child<DragonResourcesContext> ActivationPrice;
    // As the screen decides.
    BoolProperty IsSelected, IsLocked;
    Action<const Ref<DragonBonusSelectionListItemContext>&> OnSelect;

    void Set(const UserReadGuard& user, const State& state);
    void OnSelectCallback() { OnSelect.SafeInvoke(Ref(this)); }
};

}
