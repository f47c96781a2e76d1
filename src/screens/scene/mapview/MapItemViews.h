#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/mapview/MarchPaths.h"
#include "view/binding/BaseBinding.h"
#include "view/layout/ClickHandler.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// Shows an object on the map at the position of its context. The object faces the camera. A tap on it opens the menu
/// of the context.
class GlobalMapItemView : public Implements<VariableDataContext, IClick> {
    VANTREL_OBJECT(GlobalMapItemView)
public:
    /// The node that always faces the camera.
    Link<Transform> Upright;
    /// True if the object is as large as an alliance's city.
    bool TakesCity = false;
    /// Shifts the object toward its owner's base by this distance for each cell between them, in units of the scene.
    /// For example, with a value of 1, an outpost two cells from the base is shifted by 2.
    float PositionShift = 0;

    void Click() override;
    /// Places the object on the map. `scale` is the size of a cell in units of the scene. `cameraRotation` is the
    /// rotation about the vertical axis in degrees.
    void Place(int32_t scale, float cameraRotation);
    /// Returns the cells that need bare ground below the object.
    MapRectStruct Cells() const;

protected:
    using Positions = std::pair<MapPosStruct, MapPosStruct>;

    bool HoldsContext() const override { return false; }
    const GlobalMapItemContext* Item() const noexcept {
        return static_cast<const GlobalMapItemContext*>(Context().Get());
    }
    /// Returns the position of the object and that of its owner's base. For a march, returns the start and the target.
    virtual Positions GetPositions() const { return {Item()->Position, Item()->GetOwnerPosition()}; }
    /// Called when the positions that `GetPositions` returns have changed.
    virtual void UpdatePosition();
    Vector3 PointOf(MapPosStruct pos) const;
    void WhenDisabled() override;

private:
    int32_t _scale = 0;  // 0 until the object is placed
    float _rotation = 0;
    Positions _positions;
};

/// Shows a march on its way, with the line that it follows.
class GlobalMapUnitView : public GlobalMapItemView {
    VANTREL_OBJECT(GlobalMapUnitView)
public:
    /// The line from the start to the target of the march.
    Link<SpriteRenderer> Line;
    /// The sprites of the line for marches of other players, for the player's own marches, and for attacks on the
    /// player. Their textures repeat along the line and point to the right.
    Link<Sprite> Trail, OwnTrail, HostileTrail;
    /// Shows the current position of the march. It moves along the line.
    Link<Transform> Marker;
    /// The vehicles of the march, one behind the other. They are children of `Upright`.
    List<Link<Transform>> Column;
    /// Nodes that show the vehicles of the march from behind. If the march moves away from the camera, these nodes are
    /// visible, and those in `Column` are hidden.
    List<Link<Transform>> ColumnAway;
    /// The distance between two vehicles as the camera sees it, in units of the scene.
    float Gap = 4.6f;
    /// The colours of `Trail`. The index is a `MapUnitType`. The last colour is for marches that return home.
    List<Color> Colors;
    /// A node on the ground at the target of the march. Null if the march doesn't mark its target.
    Link<Transform> Target;

protected:
    Positions GetPositions() const override;
    void UpdatePosition() override;
    void EachFrame() override { MoveMarker(); }
    void WhenDisabled() override;

private:
    void MoveMarker();
    std::pair<Vector3, Vector3> GetMarkerWay() const;
    void MoveColumn() const;
    void ShowTrail();
    void LeaveRoute();

    GlobalMapUnitPathGrids::Slot _slot;
    /// The start and the target of the route that is kept free of mountains.
    std::optional<Positions> _route;
    /// The ends of the line.
    Vector3 _from, _to;
};

/// Creates a view for each object in a list of the map. To keep the game smooth, only a few are created in each frame.
///
///     GlobalMapItemsController: {Path: Units, Template: !template Map/March, Scale: 10}
class GlobalMapItemsController : public Binding {
    VANTREL_OBJECT(GlobalMapItemsController)
public:
    Link<SceneNode> Template;
    /// The ground that becomes bare below the objects. Null if the ground doesn't change.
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
    void RestoreGround(Shown& shown) const;

    Ref<ObservableSetBase> _set;
    std::vector<Shown> _shown;
    std::vector<Link<GlobalMapItemView>> _cache;
    std::vector<Ref<Context>> _waiting;  // the next one is last
    const Action<ObservableSetBase::Batch, ObservableSetBase::Batch> _onChanged{
        this, &GlobalMapItemsController::OnItemsChanged};
};

}
