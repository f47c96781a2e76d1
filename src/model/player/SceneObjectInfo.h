#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "core/UserEvent.h"

/// \file
/// The parts of a `SceneObject`. They say which kind of object it is.

namespace vantrel {

class InventorySlotInfo;
class Resources;
class UserEditGuard;
enum class SceneLayer : int32_t;

class BuildingObjInfo : public Object {
    VANTREL_OBJECT(BuildingObjInfo)
    bool Broken = false;
    Ref<Resources> LocalStorage;  // produced but not collected yet
    std::optional<DateTime> LastTimeCollected;

    void Update(UserEditGuard& user, const Ref<BuildingObjInfo>& other);
};

class TroopsObjInfo : public Object {
    VANTREL_OBJECT(TroopsObjInfo)
    int64_t Count = 0;
    std::optional<int32_t> AdditionalQueueIndex;  // the queue of a training order; null for the main queue

    void Update(UserEditGuard& user, const Ref<TroopsObjInfo>& other);
};

/// Has no data. A `SceneObject` is a technology if its `TechnologyInfo` isn't null.
class TechnologyObjInfo : public Object {
    VANTREL_OBJECT(TechnologyObjInfo)
};

/// Has no data. A `SceneObject` is a technology of the defence centre if its `DefenseCenterTechObjInfo` isn't null.
class DefenseCenterTechObjInfo : public Object {
    VANTREL_OBJECT(DefenseCenterTechObjInfo)
};

class DrawingObjInfo : public Object {
    VANTREL_OBJECT(DrawingObjInfo)
    List<int32_t> DrawingParts;  // how many of each part the player owns

    int32_t PartsCollected() const;
    bool IsCollected() const;
    /// Uses up one complete drawing. So the player has one less of each of its parts.
    void Utilize() { Add(-1); }
    void UndoUtilize() { Add(1); }

    void Update(UserEditGuard& user, const Ref<DrawingObjInfo>& other);

private:
    void Add(int32_t count);
};

class GemObjInfo : public Object {
    VANTREL_OBJECT(GemObjInfo)
    int32_t SlotId = -1;  // -1 if the gem is in no slot
};

/// The position of a building in the base.
class GraphicsObjInfo : public Object {
    VANTREL_OBJECT(GraphicsObjInfo)
    int32_t X = 0;
    int32_t Y = 0;
    bool IsMirrored = false;
    bool IsHidden = false;
    int32_t SlotId = 0;
    bool ShowCompleted = false;
    SceneLayer Layer{};
    const UserEvent<> OnRotationChanged{"GraphicsObjInfo.OnRotationChanged"};

    void FlipHorizontal();
};

class InventoryItemObjInfo : public Object {
    VANTREL_OBJECT(InventoryItemObjInfo)
    DateTime IssueTime;
    std::optional<int32_t> SlotId;
    bool Sealed = false;
    int32_t MinUserLevel = 0;
    double BaseAttackBonus = 0;
    double BaseDefenceBonus = 0;

    /// Returns the configuration of the item's slot. Returns null if the item has no slot, or if the configuration
    /// doesn't contain it.
    Ref<const InventorySlotInfo> Slot() const;
};

}
