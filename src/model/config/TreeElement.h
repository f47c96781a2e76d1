#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(TechnologyTreeId, int32_t, None = 0, Battle = 1, Economy = 2, Castle = 3, Hero = 4)

VANTREL_ENUM(Direction, int32_t, None = 0, Top = 1, Left = 2, Right = 3, Bottom = 4)

/// In a technology tree, lines connect the technologies. They run through the cells of the tree. These flags say which
/// parts of the lines a cell shows. For example, `LeftIn` is a line that enters the cell from the left, and `Square` is
/// a point where lines meet.
VANTREL_FLAGS(Part, int32_t, LeftIn = 1, LeftOut = 2, Left = 3, TopIn = 4, TopOut = 8, Top = 12, RightIn = 16,
              RightOut = 32, Right = 48, BottomIn = 64, BottomOut = 128, Bottom = 192, Square = 256, ShortSimple = 512,
              ShortExtended = 1024, Long = 2048, IsLongExtended = 4096)

/// An older form of `Part`, in which the lines had no direction.
VANTREL_FLAGS(PartOld, int32_t, Left = 1, Top = 2, Right = 4, Bottom = 8, Square = 16, ShortSimple = 32,
              ShortExtended = 64, Long = 128, IsLongExtended = 256)

/// A line that connects several technologies in a technology tree. `Directions` contains the direction of each step
/// from one cell to the next, as values of `Direction`.
class RouteInfo : public Object {
    VANTREL_OBJECT(RouteInfo)
    List<int32_t> TechIds;
    List<int32_t> Directions;
};

class RoutesGroup : public Object {
    VANTREL_OBJECT(RoutesGroup)
    Dictionary<int32_t, List<int32_t>> Routes;
    List<Ref<RouteInfo>> ComplexRoutes;

    // Return this object, so that calls can be chained.
    Ref<RoutesGroup> AddRoute(int32_t key, std::initializer_list<Direction> directions);
    Ref<RoutesGroup> AddComplexRoute(List<int32_t> techIds, std::initializer_list<Direction> directions);
};

/// A technology, skill or ability, and its position in a tree.
class TreeElement : public Object {
    VANTREL_OBJECT(TreeElement)
    int32_t TypeId = 0;
    int32_t X = 0;
    int32_t Y = 0;
    PartOld OldElements{};
    Part Elements{};
    std::optional<int32_t> Echelon;
    vantrel::TechnologyTreeId TechnologyTreeId{};
    Ref<const RoutesGroup> Routes;
};

}
