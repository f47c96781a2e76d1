#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCityTechnology;
class Location;

class AllianceCityTechnologyWrapperReadonly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceCity.Technologies.OnChanged"};

    /// Those that were ever begun. Never absent.
    List<Ref<AllianceCityTechnology>> Technologies() const;
    bool HasActiveTechnology(int32_t typeId, int32_t level) const;

protected:
    Ref<Location> _city;
};

class AllianceCityTechnologyWrapper : public AllianceCityTechnologyWrapperReadonly {
public:
    using AllianceCityTechnologyWrapperReadonly::AllianceCityTechnologyWrapperReadonly;

    /// After it was loaded.
    void SetCity(const Ref<Location>& city) {
        _city = city;
        OnChanged.Enqueue();
    }
};

}
