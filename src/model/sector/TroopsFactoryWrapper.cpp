#include "model/sector/TroopsFactoryWrapper.h"

#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserGameData.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/UserTroopsData.h"

namespace vantrel {

List<Ref<TroopsOrder>> TroopsFactoryWrapperReadOnly::GetOrdersInProgress() const {
    const auto& troops = GameData().TroopsData;
    if (!troops || !troops->TroopsFactory || !troops->TroopsFactory->Orders) return List<Ref<TroopsOrder>>::New();
    return troops->TroopsFactory->Orders.Where(
        [](const auto& order) { return order->ConstructionInfo && order->ConstructionInfo->ConstructionStartTime; });
}

}
