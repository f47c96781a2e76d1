/*
 * Holds the slots and slot sizes of the configuration and finds slots by id or by kind. A search
 * by id goes through a private table, so Cache() has to run before the first GetSlot().
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
// An enum with a fixed underlying type can be a field type while it's only declared.
enum class SceneLayer : int32_t;
enum class SlotKindId : int32_t;

class SlotInfo : public Object {
    VANTREL_OBJECT(SlotInfo)
    int32_t X = 0;
    int32_t Y = 0;
    int32_t Id = 0;
    SlotKindId KindId{};
    bool IsMirrored = false;
    bool IsHidden = false;
    SceneLayer Layer{};
};

class SlotSize : public Object {
    VANTREL_OBJECT(SlotSize)
    int32_t Width = 0;
    int32_t Height = 0;

    SlotSize() = default;
    SlotSize(int32_t width, int32_t height) : Width(width), Height(height) {}
};

class SlotExtensionPrice : public Object {
    VANTREL_OBJECT(SlotExtensionPrice)
    int32_t Friends = 0;
    // The type is qualified because the field has the same name as the class.
    Ref<const vantrel::Resources> Resources;
};

class StaticSlotData : public Object {
    VANTREL_OBJECT(StaticSlotData)
    List<Ref<const SlotInfo>> Slots;
    Dictionary<int32_t, Ref<const SlotSize>> SlotSizes;

    /// Creates the table that GetSlot() uses. `StaticData` calls this when the configuration becomes the current one.
    void Cache();

    // Reads only `_slotById`, never `Slots`. An unknown id gives null.
    Ref<const SlotInfo> GetSlot(int32_t slotId) const { return _slotById.GetValueOrDefault(slotId); }
    List<Ref<const SlotInfo>> GetSlots(SlotKindId slotKindId) const;

private:
    Dictionary<int32_t, Ref<const SlotInfo>> _slotById;
};

}
