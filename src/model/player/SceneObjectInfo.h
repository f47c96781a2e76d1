#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "core/UserEvent.h"

/// \file
/// The parts of a `SceneObject`. Those that it has tell what it is.

namespace vantrel {

class InventorySlotInfo;
class Resources;
class UserEditGuard;
enum class SceneLayer : int32_t;

class BuildingObjInfo : public Object {
    VANTREL_OBJECT(BuildingObjInfo)
    bool Broken = false;
    Ref<Resources> LocalStorage;  // produced and not collected yet
    std::optional<DateTime> LastTimeCollected;

    void Update(UserEditGuard& user, const Ref<BuildingObjInfo>& other);
};

class TroopsObjInfo : public Object {
    VANTREL_OBJECT(TroopsObjInfo)
    int64_t Count = 0;
    std::optional<int32_t> AdditionalQueueIndex;  // of an order; absent in the main queue

    void Update(UserEditGuard& user, const Ref<TroopsObjInfo>& other);
};

/// Has nothing but its presence.
class TechnologyObjInfo : public Object {
    VANTREL_OBJECT(TechnologyObjInfo)
};

/// Has nothing but its presence.
class DefenseCenterTechObjInfo : public Object {
    VANTREL_OBJECT(DefenseCenterTechObjInfo)
};

class DrawingObjInfo : public Object {
    VANTREL_OBJECT(DrawingObjInfo)
    List<int32_t> DrawingParts;  // how many there are of each

    int32_t PartsCollected() const;
    bool IsCollected() const;
    /// Uses one drawing up.
    void Utilize() { Add(-1); }
    void UndoUtilize() { Add(1); }

    void Update(UserEditGuard& user, const Ref<DrawingObjInfo>& other);

private:
    void Add(int32_t count);
};

class GemObjInfo : public Object {
    VANTREL_OBJECT(GemObjInfo)
    int32_t SlotId = -1;  // -1: in none
};

/// Where a building stands.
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
    double BaseDefenseBonus = 0;

    /// By the current configuration; null when it is in none.
    Ref<const InventorySlotInfo> Slot() const;
};

}
