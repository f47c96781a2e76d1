#pragma once

#include <vector>

#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "view/binding/common/BaseBinding.h"
#include "view/layout/ClickHandler.h"
#include "viewmodel/containers/ObservableSet.h"

namespace vantrel {

/// Shows something on the map: it stands at the place of its context, and a tap opens the context's menu. It has the
/// collider for that.
class GlobalMapItemView : public Implements<VariableDataContext, IClick> {
    VANTREL_OBJECT(GlobalMapItemView)
public:
    void Click() override;
    /// In units of the scene for a cell.
    void Place(int32_t scale);

protected:
    bool HoldsContext() const override { return false; }
    const GlobalMapItemContext* Item() const noexcept { return static_cast<const GlobalMapItemContext*>(Context().Get()); }
    virtual void UpdatePosition();
    Vector3 PointOf(MapPosStruct pos) const;

private:
    int32_t _scale = 1;
};

/// Shows a march on its way, with the line that it follows.
class GlobalMapUnitView : public GlobalMapItemView {
    VANTREL_OBJECT(GlobalMapUnitView)
public:
    /// Stretched from one end of the way to the other; it is a unit long.
    Link<Transform> Line;
    /// Moves along it.
    Link<Transform> Marker;

protected:
    void UpdatePosition() override;
    void EachFrame() override { MoveMarker(); }

private:
    void MoveMarker();
};

/// Keeps a view for each item of one of the map's sets. New ones appear a few in each frame.
///
///     GlobalMapItemsController: {Path: Sectors, Template: !template Map/Sector, Scale: 10}
class GlobalMapItemsController : public Binding {
    VANTREL_OBJECT(GlobalMapItemsController)
public:
    Link<SceneNode> Template;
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
    };
    Ref<ObservableSetBase> _set;
    std::vector<Shown> _shown;
    std::vector<Link<GlobalMapItemView>> _cache;
    std::vector<Ref<Context>> _waiting;  // the next one last
    const Action<ObservableSetBase::Batch, ObservableSetBase::Batch> _onChanged{this, &GlobalMapItemsController::OnItemsChanged};
};

}
