#include "screens/scene/mapview/MapItemViews.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapItemView, VariableDataContext, "Assets.Mobile.View.MainScene.Map.GlobalMapItemView", METHOD(Click))
VANTREL_TYPE(GlobalMapUnitView, GlobalMapItemView, "Assets.Mobile.View.MainScene.Map.GlobalMapUnitView", FIELD(Line), FIELD(Marker))
VANTREL_TYPE(GlobalMapItemsController, Binding, "Assets.Mobile.View.MainScene.Map.GlobalMapItemsController",
    FIELD(Template), FIELD(Scale), FIELD(ActivateItemsPerFrame))

void GlobalMapItemView::Click() {
    if (const Ref item(const_cast<GlobalMapItemContext*>(Item())); item) item->OpenMenu();
}

void GlobalMapItemView::Place(int32_t scale) {
    _scale = scale;
    if (Item()) UpdatePosition();
}

Vector3 GlobalMapItemView::PointOf(MapPosStruct pos) const {
    return {static_cast<float>(pos.X * _scale), 0, static_cast<float>(pos.Y * _scale)};
}

void GlobalMapItemView::UpdatePosition() { Node()->Transform()->SetLocalPosition(PointOf(Item()->Position)); }

void GlobalMapUnitView::UpdatePosition() {
    const auto& unit = static_cast<const GlobalMapUnitContext&>(*Item());
    const auto from = PointOf(unit.FromMapPos), to = PointOf(unit.ToMapPos);
    const auto way = to - from;
    if (Line) {
        Line->SetLocalPosition((from + to) * 0.5f);
        Line->SetLocalAngles({90, 0, std::atan2(way.z, way.x) * 57.29578f});
        Line->SetLocalScale({way.Length(), Line->LocalScale().y, 1});
    }
    MoveMarker();
}

void GlobalMapUnitView::MoveMarker() {
    if (!Item() || !Marker) return;
    const auto& unit = static_cast<const GlobalMapUnitContext&>(*Item());
    Marker->SetLocalPosition(Lerp(PointOf(unit.FromMapPos), PointOf(unit.ToMapPos), unit.Progress()));
}

void GlobalMapItemsController::Bind() {
    const auto context = GetContext(Path);
    if (context) _set = context->FindInnerContext(Path.Steps(), this).As<ObservableSetBase>();
    if (!_set) return;
    _set->Changed.Subscribe(_onChanged);
    OnItemsChanged(_set->GetContexts(), List<Ref<Context>>::New());
}

void GlobalMapItemsController::Unbind() {
    if (!_set) return;
    _set->Changed.Unsubscribe(_onChanged);
    OnItemsChanged(List<Ref<Context>>::New(), _set->GetContexts());
    _set = nullptr;
}

void GlobalMapItemsController::OnItemsChanged(ObservableSetBase::Batch added, ObservableSetBase::Batch removed) {
    for (const auto& item : removed) {
        std::erase(_waiting, item);
        const auto found = std::find_if(_shown.begin(), _shown.end(), [&](const Shown& shown) { return shown.item == item; });
        if (found == _shown.end()) continue;
        if (found->view) {
            found->view->Node()->SetActive(false);
            _cache.push_back(found->view);
        }
        _shown.erase(found);
    }
    for (const auto& item : added) _waiting.push_back(item);
}

void GlobalMapItemsController::ShowNext() {
    const auto item = _waiting.back();
    _waiting.pop_back();
    Link<GlobalMapItemView> view;
    if (_cache.empty()) {
        const auto node = Template->Clone(Node());
        node->SetLayerOfAll(Node()->Layer());
        view = node->Get<GlobalMapItemView>();
    } else {
        view = _cache.back();
        _cache.pop_back();
    }
    view->SetContext(item);
    view->Place(Scale);
    view->Node()->SetActive(true);
    _shown.push_back({Ref(static_cast<GlobalMapItemContext*>(item.Get())), view});
}

void GlobalMapItemsController::EachFrame() {
    for (int32_t i = 0; i < ActivateItemsPerFrame && !_waiting.empty(); ++i) ShowNext();
    // Contexts are used again for other things, and some things move.
    for (const auto& shown : _shown)
        if (shown.view) shown.view->Place(Scale);
}

}
