#include "model/player/NEventConstruction.h"

#include "model/player/ConstructionObjInfo.h"

namespace vantrel {

NEventConstruction::NEventConstruction(const Ref<INConstructible>& obj, DateTime time) noexcept
    : NEvent(time, &ObjectOf(obj.Get())), Obj(obj) {}

/// Raises the level of the object, because its construction is finished. Notifies the screens that show the object.
void NEventConstruction::PostProcess(UserEditGuard&, DateTime) {
    auto& construction = *Obj->Construction();
    ++construction.Level;
    construction.Finish();
    construction.Constructible().OnConstructionFinished.Enqueue();
    construction.Constructible().OnLevelChanged.Enqueue();
}

}
