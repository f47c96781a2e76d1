#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class ResourceTypeId : int32_t;

/// Which resource a robbery takes first, where an effect lets the player choose.
class PriorityResourcesContext : public RefreshableContext {
    VANTREL_OBJECT(PriorityResourcesContext)
public:
    BoolProperty IsAvaliable;
    /// A `ResourceTypeId`, or -1 for any.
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
