#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class SectorWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnBuildingFinished{"Sector.OnBuildingFinished"};
};

class SectorWrapper : public SectorWrapperReadOnly {
public:
    using SectorWrapperReadOnly::SectorWrapperReadOnly;
};

}
