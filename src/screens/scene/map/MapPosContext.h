#pragma once

#include <array>

#include "model/map/MapPos.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Lets the player type the position to show on the map. The player enters coordinates or the number of a tower with an
/// on-screen keypad.
class MapPosContext : public Context {
    VANTREL_OBJECT(MapPosContext)
public:
    VANTREL_NESTED_ENUM(Inputs, int32_t, X = 0, Y = 1, Tower = 2)
    static constexpr int32_t Limit = 50'000;

    StringProperty X, Y, Tower;
    /// The input field that receives the digits.
    IntProperty SelectedInput;
    BoolProperty IsShowMapPosInput;
    Notice<MapPosStruct> Chosen;

    void OnSelect(int32_t input) { SelectedInput.Set(input); }
    void OnDigit(int32_t digit);
    void OnClickMinus();
    void OnClickBackspace();
    void OnClearCoord();
    void OnClearAll();
    void OnApply();
    void OnHide() { IsShowMapPosInput.Set(false); }
    void OnShowHide();

protected:
    void OnEnabled() override;

private:
    struct Input {
        int32_t value = 0;
        bool hasMinus = false;  // true if "-" was typed before the first digit
    };
    Input& Selected() { return _inputs[static_cast<size_t>(SelectedInput.Value())]; }
    void Show();
    void Choose(MapPosStruct pos);

    std::array<Input, 3> _inputs;
};

}
