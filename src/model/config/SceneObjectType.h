#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class BuildingTypeInfo;
class DefenseCenterTechTypeInfo;
class DrawingTypeInfo;
class GemTypeInfo;
class GraphicsTypeInfo;
class InventoryItemTypeInfo;
class LocalizedText;
class SaleableTypeInfo;
class TechnologyTypeInfo;
class TroopsTypeInfo;

/// A type of object that a player can own, build, train, research or wear. The members that aren't null say which kind
/// of object it is. A building, for example, has `GraphicsInfo`, `SaleableInfo` and `BuildingInfo`.
class SceneObjectType : public Object {
    VANTREL_OBJECT(SceneObjectType)
    int32_t Id = 0;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    Ref<const LocalizedText> LongDescription;
    Ref<const GraphicsTypeInfo> GraphicsInfo;
    Ref<const SaleableTypeInfo> SaleableInfo;
    Ref<const BuildingTypeInfo> BuildingInfo;
    Ref<const TroopsTypeInfo> TroopsInfo;
    Ref<const TechnologyTypeInfo> TechnologyInfo;
    Ref<const DefenseCenterTechTypeInfo> DefenseCenterTechInfo;
    Ref<const DrawingTypeInfo> DrawingInfo;
    Ref<const GemTypeInfo> GemInfo;
    Ref<const InventoryItemTypeInfo> InventoryItemInfo;

    bool IsBuilding() const noexcept { return BuildingInfo != nullptr; }
    bool IsTroop() const noexcept { return TroopsInfo != nullptr; }
    bool IsTechnology() const noexcept { return TechnologyInfo != nullptr; }
    bool IsDefenseCenterTechnology() const noexcept { return DefenseCenterTechInfo != nullptr; }
    bool IsGem() const noexcept { return GemInfo != nullptr; }
    bool IsInventoryItem() const noexcept { return InventoryItemInfo != nullptr; }
};

}
