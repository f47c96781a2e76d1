#pragma once

#include "base/List.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Shows the results of payments on all screens. Also shows the chests that the player has earned by payments.
class PurchasesProcessingContext : public RefreshableContext {
    VANTREL_OBJECT(PurchasesProcessingContext)
protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnChestClosed();

    EventSubscriber _purchases;
    bool _showsChest = false;
    List<int32_t> _chests = List<int32_t>::New();  // the waiting chests when the popup was last shown
};

}
