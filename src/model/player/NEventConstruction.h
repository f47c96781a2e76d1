#pragma once

#include "model/player/NEvent.h"

namespace vantrel {

class ConstructionObjInfo;

/// A building, technology or other object reaches its next level.
class NEventConstruction : public NEvent {
public:
    NEventConstruction(const Ref<INConstructible>& obj, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

    const Ref<INConstructible> Obj;
};

}
