#include "screens/scene/mapview/MapItemViews.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "model/map/CityPositionExtensions.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapItemView, VariableDataContext,
             FIELD(Upright), FIELD(TakesCity), FIELD(PositionShift), METHOD(Click))
VANTREL_TYPE(GlobalMapUnitView, GlobalMapItemView,
    FIELD(Line), FIELD(Trail), FIELD(OwnTrail), FIELD(HostileTrail), FIELD(Marker), FIELD(Column), FIELD(ColumnAway),
    FIELD(Gap), FIELD(Colors), FIELD(Target))
VANTREL_TYPE(GlobalMapItemsController, Binding,
             FIELD(Template), FIELD(Ground), FIELD(Scale), FIELD(ActivateItemsPerFrame))

void GlobalMapItemView::Click() {
    if (const Ref item(const_cast<GlobalMapItemContext*>(Item())); item) item->OpenMenu();
}

/// Turns the object towards the camera. Moves it only if its position or the scale has changed. Called in each frame.
void GlobalMapItemView::Place(int32_t scale, float cameraRotation) {
    if (!Item()) return;
    const bool mustTurn = Upright && std::exchange(_rotation, cameraRotation) != cameraRotation;
    if (mustTurn) {
        const auto angles = Upright->LocalAngles();
        Upright->SetLocalAngles({angles.x, cameraRotation, angles.z});
    }
    const auto positions = GetPositions();
    if (_scale == scale && positions == _positions) return;
    _scale = scale;
    _positions = positions;
    UpdatePosition();
}

void GlobalMapItemView::WhenDisabled() {
    VariableDataContext::WhenDisabled();
    _scale = 0;
}

MapRectStruct GlobalMapItemView::Cells() const {
    const MapPosStruct pos = Item()->Position;
    return TakesCity ? CityPositionExtensions::GetCityRect(pos) : MapRectStruct(pos, 1);
}

Vector3 GlobalMapItemView::PointOf(MapPosStruct pos) const {
    return {static_cast<float>(pos.X * _scale), 0, static_cast<float>(pos.Y * _scale)};
}

/// Places the object on its cell. Outposts are shifted a little towards the base of their owner.
void GlobalMapItemView::UpdatePosition() {
    const auto [place, owner] = GetPositions();
    Node()->Transform()->SetLocalPosition(PointOf(place));
    if (PositionShift == 0) return;
    const auto way = owner - place;
    Upright->SetLocalPosition(Vector3{static_cast<float>(way.X), 0, static_cast<float>(way.Y)} * PositionShift);
}

static GlobalMapUnitPathGrids& Paths() { return MainSceneView::Modules.Map()->MarchPaths; }

GlobalMapItemView::Positions GlobalMapUnitView::GetPositions() const {
    const auto& unit = static_cast<const GlobalMapUnitContext&>(*Item());
    return {unit.FromMapPos, unit.ToMapPos};
}

void GlobalMapUnitView::WhenDisabled() {
    GlobalMapItemView::WhenDisabled();
    if (MainSceneView::Modules.Map()) LeaveRoute();
}

/// Makes the place of the march's line free for others, and shows the mountains on its route again.
void GlobalMapUnitView::LeaveRoute() {
    Paths().Release(_slot);
    const auto route = std::exchange(_route, std::nullopt);
    const auto& ground = MainSceneView::Modules.Map()->Ground;
    if (route && ground) ground->RemoveRoute(route->first, route->second);
}

/// Makes the line as long as the route. It is longer than the texture of the trail, so the texture repeats.
static void Stretch(SpriteRenderer& line, const Sprite& trail, float length) {
    const auto route = Sprite::Of(trail.Texture);
    route->PixelsPerUnit = trail.PixelsPerUnit;
    route->Rect.width = length * route->PixelsPerUnit;
    line.Sprite = route;
}

/// Draws the line of a march from its start to its target, and moves the marker to the current position. Marches to the
/// same target get lines beside each other, so that no line covers another. Removes the mountains from the route of a
/// march from or to the player, so that troops don't drive over them.
void GlobalMapUnitView::UpdatePosition() {
    const auto [from, to] = GetPositions();
    LeaveRoute();
    _slot = Paths().Take(from, to);
    const bool concernsPlayer = static_cast<const GlobalMapUnitContext&>(*Item()).KnownUnit() != nullptr;
    if (const auto& ground = MainSceneView::Modules.Map()->Ground; concernsPlayer && ground) {
        ground->AddRoute(from, to);
        _route = {from, to};
    }
    const Vector3 shift{_slot.shift.x, 0, _slot.shift.y};
    _from = PointOf(from) + shift;
    _to = PointOf(to) + shift;
    const auto way = _to - _from;
    if (Line) {
        constexpr float DegreesPerRadian = 57.29578f;
        const auto& line = Line->Node()->Transform();
        line->SetLocalPosition((_from + _to) * 0.5f + Vector3{0, line->LocalPosition().y, 0});
        constexpr float FlatOnGround = 90;
        line->SetLocalAngles({FlatOnGround, 0, std::atan2(way.z, way.x) * DegreesPerRadian});
        Line->Sprite = nullptr;  // `ShowTrail` makes a line of the new length
    }
    if (Target) Target->SetLocalPosition(PointOf(to));
    MoveMarker();
}

/// Shows whether the march belongs to the player, attacks the player, or does neither. In the last case, the colour of
/// the line shows its purpose. The arrows of the line point in the direction of the march.
void GlobalMapUnitView::ShowTrail() {
    const auto& unit = static_cast<const GlobalMapUnitContext&>(*Item());
    const bool concernsPlayer = unit.IsMine || unit.IsHostile;
    const auto& trail = unit.IsMine ? OwnTrail : unit.IsHostile ? HostileTrail : Trail;
    if (!Line->Sprite || Line->Sprite->Texture != trail->Texture) Stretch(*Line, *trail, (_to - _from).Length());
    Line->FlipX = unit.IsInversingDirection;
    // The route of an attack on the player is much broader than all others.
    Line->Node()->Transform()->SetLocalScale({1, unit.IsHostile ? 2.2F : 0.9F, 1});
    const int32_t type = unit.IsInversingDirection ? Colors.Count() - 1 : unit.UnitType.Value();
    if (concernsPlayer) Line->Color = Color::White();
    else if (type < Colors.Count()) Line->Color = Colors[type];
}

/// Returns the positions between which the marker moves. They are at the edges of the start and the target, so that the
/// vehicles don't stand on the buildings there. On short routes, a quarter is left out at each end.
std::pair<Vector3, Vector3> GlobalMapUnitView::GetMarkerWay() const {
    const auto way = _to - _from;
    const auto getWayToEdge = [&](bool isOwnBase) {
        const float ringRadius = isOwnBase ? 8 : 4.5f;
        return way * std::min(ringRadius / way.Length(), 0.25f);
    };
    const auto& unit = static_cast<const GlobalMapUnitContext&>(*Item());
    return {_from + getWayToEdge(unit.IsMine), _to - getWayToEdge(unit.IsTargetYou)};
}

void GlobalMapUnitView::MoveMarker() {
    if (!Item() || !Marker) return;
    if (Line) ShowTrail();
    if (Target) Target->SetLocalAngles(Upright->LocalAngles());  // both face the camera
    const auto [start, end] = GetMarkerWay();
    Marker->SetLocalPosition(Lerp(start, end, static_cast<const GlobalMapUnitContext&>(*Item()).Progress()));
    if (Column) MoveColumn();
}

/// Places the vehicles of a march one behind the other. The first vehicle is at the marker. Vehicles that haven't left
/// the start of the route yet are hidden.
void GlobalMapUnitView::MoveColumn() const {
    const auto& toWorld = Node()->Transform()->ToWorld();
    const auto [start, end] = GetMarkerWay();
    auto from = toWorld.Point(start), to = toWorld.Point(end);
    // A march that returns goes from its target to the owner's base.
    if (static_cast<const GlobalMapUnitContext&>(*Item()).IsInversingDirection) std::swap(from, to);
    const auto way = to - from;
    const float length = way.Length();
    // On the screen, ways up and down look shorter than ways to the side. Make the distance between the vehicles longer
    // there, so that they don't overlap.
    const float seenLength = Vector2{Vector3::Dot(way, Upright->Right()), Vector3::Dot(way, Upright->Up())}.Length();
    const float gap = seenLength > 0 ? Gap * length / seenLength : 0;
    const float travelled = (Marker->Position() - from).Length();
    const bool goesLeft = Vector3::Dot(way, Upright->Right()) < 0;
    const bool goesAway = Vector3::Dot(way, Upright->Forward()) > 0;
    const auto& hidden = goesAway ? Column : ColumnAway;
    for (const auto& each : hidden) each->Node()->SetActive(false);
    const auto& shown = goesAway ? ColumnAway : Column;
    for (int32_t i = 0; i < shown.Count() && length > 0; ++i) {
        const auto& each = shown[i];
        const float behind = gap * static_cast<float>(i);
        each->Node()->SetActive(behind <= travelled);
        each->SetPosition(Upright->Position() - way * (behind / length));
        // The pictures face to the right. If the march goes to the left, mirror them with a negative width.
        const auto size = each->LocalScale();
        each->SetLocalScale({goesLeft ? -std::abs(size.x) : std::abs(size.x), size.y, size.z});
    }
}

/// Finds the list of objects and starts to show them and their changes.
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

/// Hides the views of removed objects and keeps them for later objects. Adds new objects to `_waiting`, because only a
/// few of them are shown in each frame.
void GlobalMapItemsController::OnItemsChanged(ObservableSetBase::Batch added, ObservableSetBase::Batch removed) {
    for (const auto& item : removed) {
        std::erase(_waiting, item);
        const auto found =
            std::find_if(_shown.begin(), _shown.end(), [&](const Shown& shown) { return shown.item == item; });
        if (found == _shown.end()) continue;
        RestoreGround(*found);
        if (found->view) {
            found->view->Node()->SetActive(false);
            _cache.push_back(found->view);
        }
        _shown.erase(found);
    }
    for (const auto& item : added) _waiting.push_back(item);
}

/// Shows one of the waiting objects. Uses the view of a removed object if there is one, otherwise creates a view.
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
    view->Node()->SetActive(true);
    _shown.push_back({Ref(static_cast<GlobalMapItemContext*>(item.Get())), view});
}

/// Moves an object to its place, and reserves its cells on the ground. The ground has no decorations on reserved cells.
void GlobalMapItemsController::Place(Shown& shown, float cameraRotation) const {
    if (!shown.view) return;
    shown.view->Place(Scale, cameraRotation);
    if (!Ground) return;
    const auto cells = shown.view->Cells();
    if (shown.reserved == cells) return;
    RestoreGround(shown);
    Ground->AddReserved(cells);
    shown.reserved = cells;
}

void GlobalMapItemsController::RestoreGround(Shown& shown) const {
    const auto cells = std::exchange(shown.reserved, std::nullopt);
    if (cells && Ground) Ground->RemoveReserved(*cells);
}

void GlobalMapItemsController::EachFrame() {
    for (int32_t i = 0; i < ActivateItemsPerFrame && !_waiting.empty(); ++i) ShowNext();
    // Place the items again, because an item may have moved or may show another object than before.
    const auto& map = MainSceneView::Modules.Map();
    const float rotation = map ? map->CameraRotation() : 0;
    for (auto& shown : _shown) Place(shown, rotation);
}

}
