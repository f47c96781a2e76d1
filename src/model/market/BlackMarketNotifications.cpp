/*
 * Recognizes static bonus packs by their item type; a notification without an item gives false.
 */
#include "model/market/BlackMarketNotifications.h"

#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"

namespace vantrel {

bool StaticBonusActivatedNotification::IsAllianceMissionPack() const {
    return Item && Item->ItemTypeId() == BlackMarketItemTypeId::StaticBonusPackItems;
}

}
