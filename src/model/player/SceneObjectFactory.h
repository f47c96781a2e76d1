#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Ref.h"

namespace vantrel {

class AllianceCityTechnology;
class SceneObject;
class SceneObjectType;
enum class SceneLayer : int32_t;

/// Creates objects that are for sale, and objects that the player receives before the server has assigned an id.
class SceneObjectFactory {
    using Type = Ref<const SceneObjectType>;

public:
    static Ref<SceneObject> MakeBuyingBuilding(const Type& type);
    static Ref<SceneObject> MakeBuyingBuilding(const Type& type, int32_t slotId, bool isMirrored, SceneLayer layer);
    static Ref<SceneObject> MakeBuyingTroops(const Type& type, int64_t count,
                                             std::optional<int32_t> additionalQueueIndex);
    static Ref<SceneObject> MakeBuyingTechnology(const Type& type);
    /// Creates a drawing of which the player owns no parts yet.
    static Ref<SceneObject> MakeDrawing(int32_t typeId);
    /// Creates an item from a chest, which is put into a slot of the inventory. The caller must set the ids of the
    /// item.
    static Ref<SceneObject> MakeInventoryChestItem(int32_t minUserLevel, std::optional<int32_t> slotId,
                                                   DateTime issueTime, bool sealed);
    static Ref<AllianceCityTechnology> MakeAllianceTechnology(int32_t typeId);
    /// Sets the object's `StatusForInstantBuying` to `CannotBeBought` if the game doesn't offer its next level at once
    /// for gold.
    static void InitObjBuyableIfNeeded(const SceneObject& object);
};

}
