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

/// Creates objects that the server doesn't know yet. These are objects that the player can buy, and things that the
/// player has just received, such as an item from a chest.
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
    /// Creates an item from a chest, for the slot `slotId` of the inventory. The caller must set the `Id` of the item.
    /// The type of the item is unknown while it is `sealed`. The hero can wear the unsealed item when the player has
    /// reached `minUserLevel`.
    static Ref<SceneObject> MakeInventoryChestItem(int32_t minUserLevel, std::optional<int32_t> slotId,
                                                   DateTime issueTime, bool sealed);
    static Ref<AllianceCityTechnology> MakeAllianceTechnology(int32_t typeId);
    /// For most objects, the player can pay gold to get the next level without waiting. If the game doesn't offer this
    /// for `object`, sets its `StatusForInstantBuying` to `CannotBeBought`.
    static void InitObjBuyableIfNeeded(const SceneObject& object);
};

}
