/*
 * Carries the finished building to the notification's receivers as a `UserRef`, which can't be
 * replaced after construction.
 */
#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;

class BuildingFinishedNotification : public BaseNotification {
public:
    explicit BuildingFinishedNotification(const UserRef<SceneObject>& building) : Building(building) {}

    const UserRef<SceneObject> Building;
};

}
