#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class ResourceTypeId : int32_t;

/// Lets the player select which resource the troops take first in a robbery. This is only possible while the effect
/// `PriotirisedRobberyResource` is active.
class PriorityResourcesContext : public RefreshableContext {
    VANTREL_OBJECT(PriorityResourcesContext)
public:
    BoolProperty IsAvailable;
    /// The resource that a robbery takes first, as a `ResourceTypeId`. -1 if the player has selected none.
    IntProperty SelectedItemId{-1};

    void Set(bool isRobberyOfPlayer);
    std::optional<ResourceTypeId> PrioritizedResourceTypeId() const;
    void SelectPriorityResource(int32_t id) { SelectedItemId.Set(id); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isRobbery = false;
};

}
