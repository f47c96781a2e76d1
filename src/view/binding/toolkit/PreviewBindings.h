#pragma once

// The game doesn't use these classes.

#include "engine/cameras/Camera.h"
#include "view/binding/families/LoaderBindings.h"
#include "view/binding/families/NumericBindings.h"

namespace vantrel {

/// Moves a camera to the best position for showing a building. The bound property contains the id of the building.
class UUIPreviewCameraStatesBinding : public NumericBinding {
    VANTREL_OBJECT(UUIPreviewCameraStatesBinding)
    class CameraState : public Object {
        VANTREL_OBJECT(CameraState)
        /// The lowest building level for this state. The camera uses the state with the highest level that the building
        /// has reached.
        int32_t Level = 0;
        int32_t FieldOfView = 60;
        float NearClipPlane = 0.3f;
        float FarClipPlane = 1000;
        Vector3 Position;
        /// The rotation of the camera in degrees.
        Vector3 Rotation;
    };
    class StatesSet : public Object {
        VANTREL_OBJECT(StatesSet)
        int32_t BuildingId = 0;
        List<Ref<CameraState>> States = List<Ref<CameraState>>::New();
    };
    BindingPath LevelPath;
    Link<Camera> PreviewCamera;
    List<Ref<StatesSet>> States = List<Ref<StatesSet>>::New();

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double buildingId) override;

private:
    FoundProperty _level;
};

/// Shows a building in a preview. Most buildings use their normal template. Those in `BuildingsWithDifferentPreviews`
/// have a second template for the preview, whose name ends with "#".
class UUIBuildingPreviewLoaderBinding : public ModuleLoaderBinding {
    VANTREL_OBJECT(UUIBuildingPreviewLoaderBinding)
    List<String> BuildingsWithDifferentPreviews = List<String>::New();

protected:
    void ApplyNewValue(const String& name) override;
    void WhenEnabled() override;
};

}
