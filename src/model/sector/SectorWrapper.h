#pragma once

#include "base/Enum.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;
class SectorExtension;
class SectorSlotExtension;

/// What the player does with the sector that is shown.
VANTREL_ENUM(SectorState, int32_t, Normal = 0, Edit = 1, Buy = 2, Guest = 3)

class SectorWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<SceneObject>> OnBuildingFinished{"Sector.OnBuildingFinished"};
    const UserEvent<> OnUserInfoChanged{"Sector.OnUserInfoChanged"};
    const UserEvent<> OnSkinChanged{"Sector.SkinChanged"};
    const UserEvent<> OnBuildingUpgradeFinished{"Sector.OnBuildingUpgradeFinished"};
    const UserEvent<Ref<SceneObject>> OnBuildingsAdded{"Sector.OnBuildingsAdded"};
    const UserEvent<Ref<SceneObject>> OnBuildingsRemoved{"Sector.OnBuildingsRemoved"};
    const UserEvent<Ref<SceneObject>> OnBuildingUpgradeStarted{"Sector.OnBuildingUpgradeStarted"};
    const UserEvent<SectorState> OnSectorStateChanged{"Sector.OnSectorStateChanged"};
    const UserEvent<Ref<const SectorSlotExtension>> OnSectorSlotsAdded{"Sector.OnSectorSlotsAdded"};
    const UserEvent<Ref<const SectorExtension>> OnSectorSizeChanged{"Sector.OnSectorSizeChanged"};
};

class SectorWrapper : public SectorWrapperReadOnly {
public:
    using SectorWrapperReadOnly::SectorWrapperReadOnly;

    // For whatever puts an object into the scene or takes it out.
    void OnObjectAdded(const Ref<SceneObject>& object) { OnBuildingsAdded.Enqueue(object); }
    void OnObjectRemoved(const Ref<SceneObject>& object) { OnBuildingsRemoved.Enqueue(object); }
};

}
