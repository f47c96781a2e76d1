#pragma once

#include "base/List.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Tells the player, wherever he is, what becomes of his payments, and shows the chests that they earn.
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
    List<int32_t> _chests = List<int32_t>::New();  // that waited when one was last shown
};

}
