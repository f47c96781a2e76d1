#include "screens/troops/sending/SendingMineContext.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(TroopsSendingDynamicMineContext, RefreshableContext,
    FIELD(ShowProgress), FIELD(IsDynamicMine), FIELD(IsOccupied), FIELD(HarvestersCount), FIELD(DynamicMineInfoText),
    FIELD(TotalCapacity), FIELD(CollectedCount), FIELD(FullProgress), FIELD(SelectedProgress))

/// Shows how much is left in the dynamic mine to which the troops go, or from which they return. If the player's own
/// troops return from the mine, also shows how much they have mined.
void TroopsSendingDynamicMineContext::Set(const UserReadGuard& user, const Ref<vantrel::DynamicMineInfo>& mine,
                                          TroopsOrderId order, std::optional<int64_t> ownerId) {
    _mine = mine;
    const auto& note = mine->DynamicLocationNote;
    const auto& location = mine->LocationRef.Get(user);
    ShowProgress.Set(Features()->DynamicMines->Enabled && location && location->IsDynamicMine() &&
                     ownerId == user.Id() && order == TroopsOrderId::Return);
    IsDynamicMine.Set(mine->IsDynamicMine);
    HarvestersCount.Set(TroopsSendingHelper::GetHarvestCount(user, *mine));
    const bool isAttack = mine->IsDynamicMine && order == TroopsOrderId::Attack;
    DynamicMineInfoText.Set(isAttack ? Localized("forms-troopsSending-dynamicMine-sendingAttack") : String(""));
    IsOccupied.Set(note && note->OccupantUserId && *note->OccupantUserId != user.Id());
    if (!note || !note->IsDynamicMine()) return;
    // If the player's troops are already in the mine, subtract the amount that they will take. Only the rest is left
    // for other troops.
    const bool isHeldByPlayer = note->OccupantUserId == user.Id() && location;
    const double takenAmount = isHeldByPlayer ? user.Locations().GetDynamicMineMaxCollectedCapacity(*location) : 0;
    TotalCapacity.Set(static_cast<int32_t>(*note->MineInfo->Resources - takenAmount));
}

/// Returns which part of the resources in the dynamic mine `amount` is, from 0 to 1.
static float PartOfMine(const Location& mine, double amount) {
    const double resources = mine.GameData->MineData->DynamicMineData->Resources;
    return static_cast<float>(std::clamp(amount / std::max(resources, 1.0), 0.0, 1.0));  // avoids a division by 0
}

/// The player can call home a part of the troops in a mine. The others, `troops`, stay there. Shows how much they can
/// carry, compared with the resources in the mine.
void TroopsSendingDynamicMineContext::SetTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops) {
    const auto& location = _mine->LocationRef.Get(user);
    if (!location || !location->IsDynamicMine()) return;
    const auto& data = *location->GameData->MineData;
    const double capacity = Troops::GetTroopsCapacity(troops, data.DynamicMineData->CapacityBonusByTroopsTypeId,
                                                      data.ResourceTypeId.value_or(ResourceTypeId::Money),
                                                      Features()->DynamicMines->GetDynamicMinesResourcesFactors());
    SelectedProgress.Set(PartOfMine(*location, capacity));
}

void TroopsSendingDynamicMineContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

/// Shows how much the troops in the mine have collected so far.
void TroopsSendingDynamicMineContext::Refresh(const UserReadGuard& user) {
    const auto& location = _mine->LocationRef.Get(user);
    if (!location || !location->IsDynamicMine()) return;
    const double collected = user.Locations().GetDynamicMineCollectedResources(*location);
    CollectedCount.Set(static_cast<int32_t>(collected));
    FullProgress.Set(PartOfMine(*location, collected));
}

}
