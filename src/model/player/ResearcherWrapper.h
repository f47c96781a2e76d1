#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// The workers that research technologies.
class ResearcherWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalResearchersCountReached() const { return GetAdditional().Count() >= GetMaxAdditional(); }
    int32_t GetAdditionalResearchersCount() const { return GetAdditional().Count(); }

protected:
    const WorkerKind& Kind() const override;
    List<Ref<SceneObject>> InProgress() const override;
};

class ResearcherWrapper : public ResearcherWrapperReadOnly {
public:
    using ResearcherWrapperReadOnly::ResearcherWrapperReadOnly;
};

}
