#pragma once

#include "screens/dragon/DragonBonusContexts.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The screen where the player selects which abilities the dragon will use. They have an effect only for some time
/// after the player has activated the dragon. The number of abilities is limited, and only one of them can be a VIP
/// ability.
class DragonAbilitiesSelectContext : public FormContext<DragonAbilitiesSelectState> {
    VANTREL_OBJECT(DragonAbilitiesSelectContext)
public:
    using Item = DragonBonusSelectionListItemContext;

    IntProperty SelectedAbilitiesCount;
    /// The largest number of abilities that the player can select, or 0 if there is no limit.
    IntProperty MaxAbilitiesCount;
    Child<ContextList<Item>> SimpleAbilities, VipAbilities;
    BoolProperty ShowSimpleAbilities{true}, ShowVipAbilities{true};

    void OnSaveChanges();
    void OnShowSimpleAbilities() { ShowSimpleAbilities.Set(!ShowSimpleAbilities); }
    void OnShowVipAbilities() { ShowVipAbilities.Set(!ShowVipAbilities); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnSimpleSelect(const Ref<Item>& item);
    void OnVipSelect(const Ref<Item>& item);
    void ShowCounts(const UserReadGuard& user);
};

}
