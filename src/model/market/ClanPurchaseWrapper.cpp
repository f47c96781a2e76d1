/*
 * Gives access to the clan chest section of the player's state and looks up what expired chests
 * contained. Refresh() sends a command, whose answer comes back through
 * SetExpiredGachaChestItems(), which stores the list and queues OnChanged.
 */
#include "model/market/ClanPurchaseWrapper.h"

#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(ClanPurchaseWrapper, UserClanPurchaseData, "cp")

const Ref<UserClanPurchaseData>& ClanPurchaseWrapper::ClanPurchaseData() const {
    return GameData().Get<UserClanPurchaseData>();
}

bool ClanPurchaseWrapper::Enabled() const { return Features()->ClanPurchase->Enabled && HasData(); }

List<Ref<GachaChestItem>> ClanPurchaseWrapper::GetExpiredGachaChests() const {
    return HasData() ? ClanPurchaseData()->ExpiredGachaChests : nullptr;
}

bool ClanPurchaseWrapper::IsChest(const BlackMarketItem& item) { return item.IsGachaChest(); }

void ClanPurchaseWrapper::Refresh() {
    // The command takes the expired chests out of the player's items, so the next refresh finds
    // none to ask about. If the command is undone, they return and can be requested again.
    if (Enabled() && Owner().BlackMarket().HasExpiredItems(IsChest))
        _openExpired->Send(New<OpenExpiredGachaChestsCmd>());
}

void ClanPurchaseWrapper::SetExpiredGachaChestItems(const List<Ref<GachaChestItem>>& chests) {
    if (!HasData()) return;
    ClanPurchaseData()->ExpiredGachaChests = chests;
    OnChanged.Enqueue();
}

}
