/*
 * Declares an event for finished work on a building; it keeps a constant reference to that
 * building, which stays the same until the event is processed.
 */
#pragma once

#include "model/player/NEventConstruction.h"

namespace vantrel {

class SceneObject;

/// A building is built, upgraded or repaired.
class NEventBuildingFinished : public NEventConstruction {
public:
    NEventBuildingFinished(const Ref<SceneObject>& building, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    void Upgrade(UserEditGuard& user);
    void Reward(UserEditGuard& user) const;

    const Ref<SceneObject> _building;
};

}
