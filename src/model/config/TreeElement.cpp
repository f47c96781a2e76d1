#include "model/config/TreeElement.h"

#include <utility>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RouteInfo, Object,
    FIELD(TechIds, "t"),
    FIELD(Directions, "d"))

VANTREL_TYPE(RoutesGroup, Object,
    FIELD(Routes, "r"),
    FIELD(ComplexRoutes, "c"))

VANTREL_TYPE(TreeElement, Object,
    FIELD(TypeId, "i"),
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(OldElements, "e"),
    FIELD(Elements, "n"),
    FIELD(Echelon, "c"),
    FIELD(TechnologyTreeId, "t"),
    FIELD(Routes, "r"))

static List<int32_t> NumbersOf(std::initializer_list<Direction> directions) {
    return List<Direction>(directions).Select([](Direction direction) { return static_cast<int32_t>(direction); });
}

Ref<RoutesGroup> RoutesGroup::AddRoute(int32_t key, std::initializer_list<Direction> directions) {
    if (!Routes) Routes = Dictionary<int32_t, List<int32_t>>::New();
    Routes.Add(key, NumbersOf(directions));
    return this;
}

/// Adds a line that connects the technologies in `techIds`. The line goes from one cell of the technology tree to the
/// next, and `directions` contains the direction of each step. Returns this object, so that calls can be chained.
Ref<RoutesGroup> RoutesGroup::AddComplexRoute(List<int32_t> techIds, std::initializer_list<Direction> directions) {
    if (!ComplexRoutes) ComplexRoutes = List<Ref<RouteInfo>>::New();
    auto route = New<RouteInfo>();
    route->TechIds = std::move(techIds);
    route->Directions = NumbersOf(directions);
    ComplexRoutes.Add(route);
    return this;
}

}
