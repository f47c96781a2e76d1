#include "screens/controls/TreeElementContext.h"

#include "base/Register.h"
#include "model/config/TreeElement.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(TreeElementContext, RefreshableContext, nullptr, VANTREL_TREE_ELEMENT_MEMBERS)

void TreeElementContext::RefreshRoutes() {
    if (!DataElement) return;
    const auto has = [this](Part part) { return (DataElement->Elements & part) == part; };
    Left.Set(has(Part::LeftIn));
    Right.Set(has(Part::RightIn));
    Top.Set(has(Part::TopIn));
    Bottom.Set(has(Part::BottomIn));
    Square.Set(has(Part::Square));
    ShortSimple.Set(has(Part::ShortSimple));
    ShortExtended.Set(has(Part::ShortExtended));
    Long.Set(has(Part::Long));
    IsLongExtended.Set(has(Part::IsLongExtended));
    X.Set(DataElement->X);
    Y.Set(DataElement->Y);
}

void TreeElementContext::SetTime(TimeSpan time) {
    Time.Set(FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues, {.Colons = true, .ShowEmptyValues = true}));
}

void TreeElementContext::SetTextColor(int32_t currentLevel, int32_t maxLevel) {
    TextColorIndex.Set(currentLevel == maxLevel ? 1 : currentLevel == 0 ? 2 : 0);
}

}
