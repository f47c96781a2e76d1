#pragma once

#include "screens/dragon/DragonBonusContexts.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Chooses the abilities for the next activation: as many as there are places, and among them one of those for VIPs.
class DragonAbilitiesSelectContext : public FormContext<DragonAbilitiesSelectState> {
    VANTREL_OBJECT(DragonAbilitiesSelectContext)
public:
    using Item = DragonBonusSelectionListItemContext;

    IntProperty SelectedAbilitiesCount;
    /// 0 where there is no limit.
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
