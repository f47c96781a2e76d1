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

/// Makes objects for sale, and those that the player gets before the server has named them.
class SceneObjectFactory {
    using Type = Ref<const SceneObjectType>;

public:
    static Ref<SceneObject> MakeBuyingBuilding(const Type& type);
    static Ref<SceneObject> MakeBuyingBuilding(const Type& type, int32_t slotId, bool isMirrored, SceneLayer layer);
    static Ref<SceneObject> MakeBuyingTroops(const Type& type, int64_t count,
                                             std::optional<int32_t> additionalQueueIndex);
    static Ref<SceneObject> MakeBuyingTechnology(const Type& type);
    /// Without any of its parts.
    static Ref<SceneObject> MakeDrawing(int32_t typeId);
    /// The caller gives it its ids.
    static Ref<SceneObject> MakeInventoryChestItem(int32_t minUserLevel, std::optional<int32_t> slotId,
                                                   DateTime issueTime, bool sealed);
    static Ref<AllianceCityTechnology> MakeAllianceTechnology(int32_t typeId);
    /// Notes an object that can't be bought instantly.
    static void InitObjBuyableIfNeeded(const SceneObject& object);
};

}
