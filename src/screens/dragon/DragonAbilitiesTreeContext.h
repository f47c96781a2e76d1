#pragma once

#include "model/config/TreeElement.h"
#include "screens/controls/TreeElementContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AbilityType;

/// A cell in the tree of the dragon's abilities. Some cells contain only lines between abilities.
class DragonAbilitiesTreeItemContext : public TreeElementContext {
    VANTREL_OBJECT(DragonAbilitiesTreeItemContext)
public:
    IntProperty AbilityId, EffectTypeId;
    BoolProperty IsVip, IsLocked;
    /// True if a quest asks for this ability. The tutorial then points at it.
    BoolProperty IsWizardTarget;

    /// `element` is null for an empty cell.
    void Set(const Ref<const TreeElement>& element);
    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const AbilityType> _type;
};

class DragonAbilitiesTreeRowContext : public Context {
    VANTREL_OBJECT(DragonAbilitiesTreeRowContext)
    Child<ContextList<DragonAbilitiesTreeItemContext>> Elements;

    void Set(const List<Ref<const TreeElement>>& row) { Elements->Set(row); }
};

/// The tab with the abilities that the dragon can learn.
class DragonAbilitiesTreeContext : public RefreshableContext {
    VANTREL_OBJECT(DragonAbilitiesTreeContext)
    IntProperty DragonPoints;
    Child<ContextList<DragonAbilitiesTreeRowContext>> AbilitiesTreeRows;
    IntProperty ScrollIndex;
    TriggerProperty ScrollReset;
    BoolProperty IsSecondTreeResearched;

    void OnUp();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
