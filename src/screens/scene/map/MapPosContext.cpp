#include "screens/scene/map/MapPosContext.h"

#include <algorithm>
#include <cstdlib>

#include "base/Number.h"
#include "base/Register.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "screens/controls/ShowMessage.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(MapPosContext, Context, FIELD(X), FIELD(Y),
             FIELD(Tower), FIELD(SelectedInput), FIELD(IsShowMapPosInput), METHOD(OnSelect), METHOD(OnDigit),
             METHOD(OnClickMinus), METHOD(OnClickBackspace), METHOD(OnClearCoord), METHOD(OnApply), METHOD(OnHide))

void MapPosContext::OnEnabled() {
    OnHide();
    OnClearAll();
}

/// Adds a digit to the selected number. The number keeps its sign and can't exceed `Limit`.
void MapPosContext::OnDigit(int32_t digit) {
    auto& [value, hasMinus] = Selected();
    const bool isNegative = std::exchange(hasMinus, false) || value < 0;
    value = std::min(std::abs(value) * 10 + digit, Limit);
    if (isNegative) value = -value;
    Show();
}

/// Changes the sign of the selected coordinate. The minus can also be typed before the first digit.
void MapPosContext::OnClickMinus() {
    if (SelectedInput == Inputs::Tower) return;  // towers have no negative numbers
    auto& [value, hasMinus] = Selected();
    value = -value;
    hasMinus = value == 0;
    Show();
}

/// Removes the last digit of the selected number. If the number was negative and had only this digit, the minus
/// remains.
void MapPosContext::OnClickBackspace() {
    auto& [value, hasMinus] = Selected();
    const bool wasNegative = value < 0;
    value /= 10;
    hasMinus = wasNegative && value == 0;
    Show();
}

void MapPosContext::OnClearCoord() {
    Selected() = {};
    Show();
}

void MapPosContext::OnClearAll() {
    _inputs = {};
    SelectedInput.Set(Inputs::X);
    Show();
}

void MapPosContext::OnShowHide() {
    IsShowMapPosInput.Set(!IsShowMapPosInput);
    if (IsShowMapPosInput) OnClearAll();
}

void MapPosContext::Show() {
    const auto show = [](StringProperty& text, const Input& input) {
        text.Set(input.hasMinus ? String("-") : vantrel::ToString(input.value));
    };
    show(X, _inputs[0]);
    show(Y, _inputs[1]);
    show(Tower, _inputs[2]);
}

void MapPosContext::Choose(MapPosStruct pos) {
    OnHide();
    Chosen.Raise(pos);
}

/// Moves the map to the coordinates that the player has entered. If the player has entered the number of a tower, asks
/// the server for its position instead. If there is no such tower, shows a message.
void MapPosContext::OnApply() {
    const auto& [x, y, towerNumber] = _inputs;
    const int32_t tower = towerNumber.value;
    const bool isTowerEntered = tower != 0;
    if (!isTowerEntered) return Choose({x.value, y.value});
    Do(New<GetLocationPositionCmd>(tower)->IfOk([self = Ref(this), tower](const Ref<GetLocationPositionCmd>& cmd) {
        if (const auto& found = cmd->Response()->Output()) return self->Choose({ToInt32(found->X), ToInt32(found->Y)});
        self->OnHide();
        ShowMessage("popup-alert-towerNotFound", vantrel::ToString(tower));
    }));
}

}
