#include "model/heroes/InventoryWrapper.h"

#include "model/heroes/UserInventoryData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"

namespace vantrel {

bool InventoryWrapperReadOnly::HasData() const { return GameData().InventoryData != nullptr; }

List<Ref<SceneObject>> InventoryWrapperReadOnly::Items() const {
    const auto& data = GameData().InventoryData;
    if (!data || !data->InventoryItemsById) return List<Ref<SceneObject>>::New();
    return data->InventoryItemsById.Select([](const auto& item) { return item.Value; });
}

List<Ref<SceneObject>> InventoryWrapperReadOnly::GetPowderingInventoryItems() const {
    return Items().Where([](const auto& item) {
        const auto& construction = item->ConstructionInfo;
        return construction && construction->IsInProgress() && construction->IsDestruction;
    });
}

}
