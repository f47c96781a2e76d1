#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;

class SceneSize : public Object {
    VANTREL_OBJECT(SceneSize)
    int32_t SizeX = 0;
    int32_t SizeY = 0;
};

/// The player's base: a square of cells and the objects in it.
class Scene : public Object {
    VANTREL_OBJECT(Scene)
    int32_t SizeX = 0;
    int32_t SizeY = 0;
    List<Ref<SceneObject>> SceneObjects;
    Dictionary<int32_t, Ref<SceneSize>> SizeByLayer = Dictionary<int32_t, Ref<SceneSize>>::New();  // by `SceneLayer`

    /// Returns the objects by type. The result is valid until the scene changes.
    const Dictionary<int32_t, List<Ref<SceneObject>>>& SceneObjectsByTypeId() const;
    /// Returns the building in this slot, which is a numbered place in the base. Returns null if the slot is empty.
    Ref<SceneObject> GetObjectOnSlot(int32_t slotId) const;
    void AddSceneObject(const Ref<SceneObject>& object);
    void RemoveSceneObject(const Ref<SceneObject>& object);

    /// Merges a newer version from the server. Doesn't update `SizeByLayer`, because the client never uses it.
    void Update(UserEditGuard& user, const Ref<Scene>& other);

private:
    void OnObjectsChanged() const { _objectsByTypeId = nullptr, _objectsBySlotId = nullptr; }

    // Caches, filled at the first use.
    mutable Dictionary<int32_t, List<Ref<SceneObject>>> _objectsByTypeId;
    mutable Dictionary<int32_t, Ref<SceneObject>> _objectsBySlotId;
};

}
