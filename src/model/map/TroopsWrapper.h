#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class Troops;
class TroopsFactoryWrapper;
class TroopsFactoryWrapperReadOnly;

class TroopsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Where troops are trained.
    TroopsFactoryWrapperReadOnly& Factory() const;

    /// What troops change by the hour: upkeep is below 0. Bonuses lower it, in percent by troops type, and may be
    /// absent. A type that the configuration doesn't know throws.
    Ref<Resources> CalculateTroopsConsumption(const Troops& troops, const Dictionary<int32_t, double>& bonuses) const;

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
