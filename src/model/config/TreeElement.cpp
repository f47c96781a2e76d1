#include "model/config/TreeElement.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(RouteInfo, Object, "Assets.Core.Model.Static.RouteInfo",
    FIELD(TechIds, "t"),
    FIELD(Directions, "d"))

VANTREL_TYPE(RoutesGroup, Object, "Assets.Core.Model.Static.RoutesGroup",
    FIELD(Routes, "r"),
    FIELD(ComplexRoutes, "c"))

VANTREL_TYPE(TreeElement, Object, "Assets.Core.Model.Static.TreeElement",
    FIELD(TypeId, "i"),
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(OldElements, "e"),
    FIELD(Elements, "n"),
    FIELD(Echelon, "c"),
    FIELD(TechnologyTreeId, "t"),
    FIELD(Routes, "r"))

}
