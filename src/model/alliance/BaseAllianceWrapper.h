#pragma once

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Alliance;

/// The base class for access to the data of the player's alliance. Each derived class reads and changes one part of
/// this data, for example the members or the towers.
class BaseAllianceWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Initialize() is called when the alliance was loaded, and Clear() when the player has left it. Both also call the
    /// nested wrappers.
    virtual void Initialize(const Ref<vantrel::Alliance>& alliance);
    virtual void Clear();

protected:
    /// Returns the player's alliance, or null until it is loaded.
    const Ref<vantrel::Alliance>& Alliance() const noexcept { return _alliance; }
    void AddNested(const Ref<BaseAllianceWrapper>& child);

private:
    List<Ref<BaseAllianceWrapper>> _nested;
    Ref<vantrel::Alliance> _alliance;
};

}
