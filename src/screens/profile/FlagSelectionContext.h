#pragma once

#include "screens/controls/InputControls.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class FlagSelectionListItemContext : public Context {
    VANTREL_OBJECT(FlagSelectionListItemContext)
    /// The code of the country. Null for the entry that removes the flag.
    StringProperty CountryCode;
    BoolProperty Selected, Empty;
    Action<const String&> OnSelected;

    void OnSelect() { OnSelected.SafeInvoke(CountryCode); }
};

/// The popup `PopupType::FlagSelectionPopup`. The player selects a flag that others see next to the name.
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

    String _selected = "";  // empty: nothing selected yet, null: no flag
};

}
