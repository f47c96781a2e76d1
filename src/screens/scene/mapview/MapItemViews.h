#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/mapview/MarchPaths.h"
#include "view/binding/common/BaseBinding.h"
#include "view/layout/ClickHandler.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// Shows something on the map: it stands at the place of its context, faces the camera, and a tap opens the context's
/// menu. It has the collider for that.
class GlobalMapItemView : public Implements<VariableDataContext, IClick> {
    VANTREL_OBJECT(GlobalMapItemView)
public:
    /// What turns with the camera.
    Link<Transform> Upright;
    /// It is as large as an alliance's city.
    bool TakesCity = false;
    /// How far it leans towards its owner's base: units of the scene for each cell between them.
    float PositionShift = 0;

    void Click() override;
    /// `scale`: units of the scene for a cell; `cameraRotation`: about the upright axis, in degrees.
    void Place(int32_t scale, float cameraRotation);
    /// That must be bare for it.
    MapRectStruct Cells() const;

protected:
    using Ends = std::pair<MapPosStruct, MapPosStruct>;

    bool HoldsContext() const override { return false; }
    const GlobalMapItemContext* Item() const noexcept {
        return static_cast<const GlobalMapItemContext*>(Context().Get());
    }
    /// Between which it is, or towards which it leans.
    virtual Ends GetEnds() const { return {Item()->Position, Item()->GetOwnerPosition()}; }
    /// The ends are others than before.
    virtual void UpdatePosition();
    Vector3 PointOf(MapPosStruct pos) const;
    void WhenDisabled() override;

private:
    int32_t _scale = 0;  // 0: it isn't placed yet
    float _rotation = 0;
    Ends _ends;
};

/// Shows a march on its way, with the line that it follows.
class GlobalMapUnitView : public GlobalMapItemView {
    VANTREL_OBJECT(GlobalMapUnitView)
public:
    /// Stretched from one end of the way to the other.
    Link<SpriteRenderer> Line;
    /// Moves along it.
    Link<Transform> Marker;
    /// Who goes there, one behind the other, and how far that is. They stand in `Upright`.
    List<Link<Transform>> Column;
    float Gap = 4.6f;
    /// Of the line, by `MapUnitType`; the last one on the way home.
    List<Color> Colors;

protected:
    Ends GetEnds() const override;
    void UpdatePosition() override;
    void EachFrame() override { MoveMarker(); }
    void WhenDisabled() override;

private:
    void MoveMarker();
    void MoveColumn() const;
    void ShowColor();

    GlobalMapUnitPathGrids::Slot _slot;
    Vector3 _from, _to;
};

/// Keeps a view for each item of one of the map's sets. New ones appear a few in each frame.
///
///     GlobalMapItemsController: {Path: Sectors, Template: !template Map/Sector, Scale: 10, Ground:
///     "../Ground:GlobalMapBuilder"}
class GlobalMapItemsController : public Binding {
    VANTREL_OBJECT(GlobalMapItemsController)
public:
    Link<SceneNode> Template;
    /// That is bare where they stand; absent for what leaves it as it is.
    Link<GlobalMapBuilder> Ground;
    int32_t Scale = 10;
    int32_t ActivateItemsPerFrame = 3;

protected:
    void Bind() override;
    void Unbind() override;
    void EachFrame() override;

private:
    void OnItemsChanged(ObservableSetBase::Batch added, ObservableSetBase::Batch removed);
    void ShowNext();

    struct Shown {
        Ref<GlobalMapItemContext> item;
        Link<GlobalMapItemView> view;
        std::optional<MapRectStruct> reserved = {};
    };
    void Place(Shown& shown, float cameraRotation) const;
    void Release(Shown& shown) const;

    Ref<ObservableSetBase> _set;
    std::vector<Shown> _shown;
    std::vector<Link<GlobalMapItemView>> _cache;
    std::vector<Ref<Context>> _waiting;  // the next one last
    const Action<ObservableSetBase::Batch, ObservableSetBase::Batch> _onChanged{
        this, &GlobalMapItemsController::OnItemsChanged};
};

}
