#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class FlagSelectionListItemContext : public SimpleContext {
    VANTREL_OBJECT(FlagSelectionListItemContext)
    /// Absent for no flag.
    StringProperty CountryCode;
    BoolProperty Selected, Empty;
    Action<const String&> OnSelected;

    void OnSelect() { OnSelected.SafeInvoke(CountryCode); }
};

/// `PopupType::FlagSelectionPopup`: the flag that others see beside the player's name.
class FlagSelectionPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(FlagSelectionPopupContext)
public:
    Child<DropDownContext> Regions;
    Child<ContextList<FlagSelectionListItemContext>> Countries;

    void Save();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Select(const String& code);

    String _selected = "";  // empty: nothing chosen yet; absent: no flag
};

}
