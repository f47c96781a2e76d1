/*
 * Declares the timed event that completes a research and the notification that reports it. The
 * event keeps its own Ref to the technology, because PostProcess() gets only the user and a time.
 */
#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/NEventConstruction.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;

class NEventTechnologyFinished : public NEventConstruction {
public:
    NEventTechnologyFinished(const Ref<SceneObject>& technology, DateTime time) noexcept;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    const Ref<SceneObject> _technology;
};

class TechnologyResearchedNotification : public BaseNotification {
public:
    explicit TechnologyResearchedNotification(const UserRef<SceneObject>& technology) : TechnologyRef(technology) {}

    const UserRef<SceneObject> TechnologyRef;
};

}
