#include "screens/controls/TreeElementContext.h"

#include "base/Register.h"
#include "model/config/TreeElement.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(TreeElementContext, RefreshableContext,
    FIELD(Left), FIELD(Right), FIELD(Top), FIELD(Bottom), FIELD(Square), FIELD(Long), FIELD(TextColorIndex),
    FIELD(IsDataExists), FIELD(ShowTime), FIELD(Name), FIELD(Level), FIELD(Time), FIELD(TimeLeft))

/// Lines connect the elements of the tree, and each cell draws its part of them. The configuration says in `Elements`
/// which parts these are. For example, `LeftIn` is a line that comes in from the left.
void TreeElementContext::RefreshRoutes() {
    if (!DataElement) return;
    const auto has = [this](Part part) { return (DataElement->Elements & part) == part; };
    Left.Set(has(Part::LeftIn));
    Right.Set(has(Part::RightIn));
    Top.Set(has(Part::TopIn));
    Bottom.Set(has(Part::BottomIn));
    Square.Set(has(Part::Square));  // the point where lines meet
    Long.Set(has(Part::Long));      // a vertical line through the whole cell
}

void TreeElementContext::SetTime(TimeSpan time) {
    Time.Set(
        FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues, {.Colons = true, .ShowEmptyValues = true}));
    TimeLeft.Set(FormatHelper::GetDateTimeString(time, DateFormatModes::Short));
}

void TreeElementContext::SetTextColor(int32_t currentLevel, int32_t maxLevel) {
    enum Color { Started, Complete, NotStarted };
    if (currentLevel == maxLevel)
        TextColorIndex.Set(Complete);
    else
        TextColorIndex.Set(currentLevel == 0 ? NotStarted : Started);
}

}
