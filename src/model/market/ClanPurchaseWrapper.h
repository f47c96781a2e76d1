#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "net/QuietRequest.h"

namespace vantrel {

class BlackMarketItem;
class GachaChestItem;
class UserClanPurchaseData;

/// Chests that the player gets for what members of his clan buy. They are items of the black market that expire; what
/// was in those that did is shown to him.
class ClanPurchaseWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanPurchase.OnChanged"};

    /// Null when there is none.
    const Ref<UserClanPurchaseData>& ClanPurchaseData() const;
    bool HasData() const { return ClanPurchaseData() != nullptr; }
    bool Enabled() const;
    /// May be absent.
    List<Ref<GachaChestItem>> GetExpiredGachaChests() const;
    static bool IsChest(const BlackMarketItem& item);
};

class ClanPurchaseWrapper : public ClanPurchaseWrapperReadonly {
public:
    using ClanPurchaseWrapperReadonly::ClanPurchaseWrapperReadonly;

    /// Has the server open the chests that expired.
    void Refresh() override;
    /// Does nothing for a player without data.
    void SetExpiredGachaChestItems(const List<Ref<GachaChestItem>>& chests);

private:
    const Ref<QuietRequest> _openExpired = New<QuietRequest>(TimeSpan(45 * TimeSpan::TicksPerSecond));
};

}
