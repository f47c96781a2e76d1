#pragma once

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Alliance;

/// Base of the wrappers that show one side of the player's alliance. They learn of the alliance when it was loaded and
/// when it is gone.
class BaseAllianceWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// These reach the nested wrappers in the order in which they were added.
    virtual void Initialize(const Ref<vantrel::Alliance>& alliance);
    virtual void Clear();

protected:
    /// Null until it is loaded.
    const Ref<vantrel::Alliance>& Alliance() const noexcept { return _alliance; }
    void AddNested(const Ref<BaseAllianceWrapper>& child);

private:
    List<Ref<BaseAllianceWrapper>> _nested;
    Ref<vantrel::Alliance> _alliance;
};

}
