#pragma once

#include "model/player/BaseWorkerWrapper.h"

namespace vantrel {

/// Who research technologies.
class ResearcherWrapperReadOnly : public BaseWorkerWrapper {
public:
    using BaseWorkerWrapper::BaseWorkerWrapper;

    bool MaxAdditionalResearchersCountReached() const;
    int32_t GetAdditionalResearchersCount() const { return GetAdditional().Count(); }

    List<int32_t> AdditionalWorkerIds() const override;
    Ref<const Resources> GetWorkerNextPrice() const override;

protected:
    int32_t GetRegular() const override;
    List<DateTime> GetAdditional() const override;
    List<Ref<SceneObject>> InProgress() const override;
    bool TimeValidationEnabled() const override;
    int32_t GetMaxCount() const override;
};

class ResearcherWrapper : public ResearcherWrapperReadOnly {
public:
    using ResearcherWrapperReadOnly::ResearcherWrapperReadOnly;
};

}
