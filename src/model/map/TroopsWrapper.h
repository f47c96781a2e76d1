#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsFactoryWrapper;
class TroopsFactoryWrapperReadOnly;

class TroopsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Where troops are trained.
    TroopsFactoryWrapperReadOnly& Factory() const;

    const UserEvent<> OnTroopsChanged{"Troops.OnTroopsChanged"};

protected:
    void SetUp() override;

    Ref<TroopsFactoryWrapper> _factory;
};

class TroopsWrapper : public TroopsWrapperReadOnly {
public:
    using TroopsWrapperReadOnly::TroopsWrapperReadOnly;

    TroopsFactoryWrapper& Factory() const { return *_factory; }
};

}
