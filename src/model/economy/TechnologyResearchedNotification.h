/*
 * Declares the notification for a finished research, which carries the technology as a UserRef
 * that can't be reassigned.
 */
#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;

class TechnologyResearchedNotification : public BaseNotification {
public:
    explicit TechnologyResearchedNotification(const UserRef<SceneObject>& technology) : TechnologyRef(technology) {}

    const UserRef<SceneObject> TechnologyRef;
};

}
