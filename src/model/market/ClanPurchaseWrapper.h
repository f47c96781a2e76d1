#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "net/QuietRequest.h"

namespace vantrel {

class BlackMarketItem;
class GachaChestItem;
class UserClanPurchaseData;

/// The chests that the player receives when members of the clan buy something. The chests are black market items
/// with an expiry date. If the player doesn't open a chest in time, its content is lost. The game then shows what the
/// player has missed.
class ClanPurchaseWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanPurchase.OnChanged"};

    /// Returns null if the player's state contains no data about the clan's chests.
    const Ref<UserClanPurchaseData>& ClanPurchaseData() const;
    bool HasData() const { return ClanPurchaseData() != nullptr; }
    bool Enabled() const;
    /// Returns the expired chests. The player can see what they contained, but doesn't get it. Can return null.
    List<Ref<GachaChestItem>> GetExpiredGachaChests() const;
    static bool IsChest(const BlackMarketItem& item);

    /// Asks the server what expired chests contained. The player doesn't get the content, but sees what was missed.
    void Refresh() override;
    /// Stores the expired chests with their content. Does nothing if the player's state contains no data about chests.
    void SetExpiredGachaChestItems(const List<Ref<GachaChestItem>>& chests);

private:
    const Ref<QuietRequest> _openExpired = New<QuietRequest>(TimeSpan(45 * TimeSpan::TicksPerSecond));
};

}
