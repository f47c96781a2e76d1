#include "model/player/SceneObjectFactory.h"

#include "model/alliance/LocationCityData.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

/// Creates an object of level 0 that the player doesn't own yet. Screens show it for sale, and commands buy it.
static Ref<SceneObject> MakeForSale(const Ref<const SceneObjectType>& type) {
    constexpr int64_t NotOwnedId = -1;
    auto object = New<SceneObject>();
    object->Id = NotOwnedId;
    object->SetType(type);
    object->ConstructionInfo = New<ConstructionObjInfo>();
    return object;
}

/// Creates a building of level 0 that the shop shows for sale.
Ref<SceneObject> SceneObjectFactory::MakeBuyingBuilding(const Type& type) {
    auto building = MakeForSale(type);
    building->BuildingInfo = New<BuildingObjInfo>();
    building->GraphicsInfo = New<GraphicsObjInfo>();
    if (type->GraphicsInfo) building->GraphicsInfo->Layer = type->GraphicsInfo->Layer;
    InitObjBuyableIfNeeded(*building);  // says if the player can pay gold to get the building at once
    return building;
}

/// Creates a building of level 0 that the player wants to place in this slot of the base.
Ref<SceneObject> SceneObjectFactory::MakeBuyingBuilding(const Type& type, int32_t slotId, bool isMirrored,
                                                        SceneLayer layer) {
    auto building = MakeBuyingBuilding(type);
    building->GraphicsInfo->SlotId = slotId;
    building->GraphicsInfo->IsMirrored = isMirrored;
    building->GraphicsInfo->Layer = layer;
    return building;
}

/// Creates troops that the player wants to train. `additionalQueueIndex` is the queue in which they are trained, or
/// null for the main queue.
Ref<SceneObject> SceneObjectFactory::MakeBuyingTroops(const Type& type, int64_t count,
                                                      std::optional<int32_t> additionalQueueIndex) {
    auto troops = MakeForSale(type);
    troops->TroopsInfo = New<TroopsObjInfo>();
    troops->TroopsInfo->Count = count;
    troops->TroopsInfo->AdditionalQueueIndex = additionalQueueIndex;
    return troops;
}

Ref<SceneObject> SceneObjectFactory::MakeBuyingTechnology(const Type& type) {
    auto technology = MakeForSale(type);
    technology->TechnologyInfo = New<TechnologyObjInfo>();
    return technology;
}

Ref<SceneObject> SceneObjectFactory::MakeDrawing(int32_t typeId) {
    auto drawing = New<SceneObject>();
    drawing->TypeId = typeId;
    drawing->DrawingInfo = New<DrawingObjInfo>();
    drawing->DrawingInfo->DrawingParts = List<int32_t>::OfSize(drawing->Type()->DrawingInfo->PartsCount);
    return drawing;
}

Ref<SceneObject> SceneObjectFactory::MakeInventoryChestItem(int32_t minUserLevel, std::optional<int32_t> slotId,
                                                            DateTime issueTime, bool sealed) {
    auto item = New<SceneObject>();
    item->ConstructionInfo = New<ConstructionObjInfo>();
    item->InventoryItemInfo = New<InventoryItemObjInfo>();
    item->InventoryItemInfo->MinUserLevel = minUserLevel;
    item->InventoryItemInfo->SlotId = slotId;
    item->InventoryItemInfo->IssueTime = issueTime;
    item->InventoryItemInfo->Sealed = sealed;
    return item;
}

Ref<AllianceCityTechnology> SceneObjectFactory::MakeAllianceTechnology(int32_t typeId) {
    auto technology = New<AllianceCityTechnology>();
    technology->TypeId = typeId;
    technology->ConstructionObjInfo = New<ConstructionObjInfo>();
    return technology;
}

void SceneObjectFactory::InitObjBuyableIfNeeded(const SceneObject& object) {
    if (!BuyingWrapper::IsInstantUpgradeAvailable(object))
        object.Buyable().StatusForInstantBuying = BuyableStatus::CannotBeBought;
}

}
