/*
 * Adapts the general worker class to researchers through two private overrides, and compares their
 * additional workers with the maximum.
 */
#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The workers that research technologies.
class ResearcherWrapper : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    // Also true above the maximum, for example with 3 additional researchers if 2 are allowed.
    bool MaxAdditionalResearchersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    int32_t GetAdditionalResearchersCount() const { return GetAdditional().Count(); }

private:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

}
