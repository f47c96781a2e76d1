#include "model/sector/Scene.h"

#include "base/Register.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_TYPE(SceneSize, Object,
    FIELD(SizeX, "x"),
    FIELD(SizeY, "y"))

VANTREL_TYPE(Scene, Object,
    FIELD(SizeX, "x"),
    FIELD(SizeY, "y"),
    FIELD(SceneObjects, "o"),
    FIELD(SizeByLayer, "z"))

const Dictionary<int32_t, List<Ref<SceneObject>>>& Scene::SceneObjectsByTypeId() const {
    if (!_objectsByTypeId) {
        _objectsByTypeId = Dictionary<int32_t, List<Ref<SceneObject>>>::New();
        if (SceneObjects) _objectsByTypeId = SceneObjects.GroupBy(&SceneObject::TypeId);
    }
    return _objectsByTypeId;
}

/// The first call after a change of the base creates a dictionary, which makes the following calls fast.
Ref<SceneObject> Scene::GetObjectOnSlot(int32_t slotId) const {
    if (!_objectsBySlotId) {
        _objectsBySlotId = Dictionary<int32_t, Ref<SceneObject>>::New();
        if (SceneObjects)
            for (const auto& object : SceneObjects)
                if (object->GraphicsInfo) _objectsBySlotId.Set(object->GraphicsInfo->SlotId, object);
    }
    return _objectsBySlotId.GetValueOrDefault(slotId);
}

void Scene::AddSceneObject(const Ref<SceneObject>& object) {
    if (!SceneObjects) SceneObjects = List<Ref<SceneObject>>::New();
    SceneObjects.Add(object);
    OnObjectsChanged();
}

void Scene::RemoveSceneObject(const Ref<SceneObject>& object) {
    if (SceneObjects) SceneObjects.Remove(object);
    OnObjectsChanged();
}

/// Returns true if both objects are the same building. They usually have the same id. But a building that the player
/// has just bought has the id -1 until the server sends its real id. So it is recognized by its type and slot.
static bool IsSame(const Ref<SceneObject>& a, const Ref<SceneObject>& b) {
    if (a->Id == b->Id) return true;
    constexpr int64_t NewBuildingId = -1;
    if (a->Id != NewBuildingId || a->TypeId != b->TypeId) return false;
    return a->GraphicsInfo && b->GraphicsInfo && a->GraphicsInfo->SlotId == b->GraphicsInfo->SlotId;
}

/// Notifies the screens about buildings that were added or removed.
void Scene::Update(UserEditGuard& user, const Ref<Scene>& other) {
    SizeX = other->SizeX;
    SizeY = other->SizeY;
    UpdatableUtils::UpdateAll(
        user, SceneObjects, other->SceneObjects, IsSame,
        [](UserEditGuard& user, const Ref<SceneObject>& object) { user.Sector().OnObjectAdded(object); },
        [](UserEditGuard& user, const Ref<SceneObject>& object) { user.Sector().OnObjectRemoved(object); });
    OnObjectsChanged();
}

}
