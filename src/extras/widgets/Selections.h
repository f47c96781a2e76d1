#pragma once

#include "screens/controls/QuantitySliders.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A list in which exactly one item is selected. An item type needs `BoolProperty IsActive`, which shows the selection,
/// and `Notice<> OnActivate`, which the item raises when the player taps it.
template <class TItem>
class RadioButtonContext : public Context {
public:
    Child<ContextList<TItem>> Items;
    Action<const Ref<TItem>&> OnSelect;

    /// Fills the list. Then selects the first item that is already active, or the first item if none is active.
    template <class Values>
    void Set(const Values& values) {
        Items->Set(values);
        Ref<TItem> chosen;
        for (int32_t i = 0; i < Items->Count(); ++i) {
            const auto item = (*Items)[i];
            item->OnActivate = [this, item = item.Get()] { Activate(Ref(item)); };
            if (!chosen && item->IsActive) chosen = item;
        }
        if (!chosen && Items->Count() > 0) chosen = (*Items)[0];
        if (chosen) Activate(chosen);
    }
    void Activate(const Ref<TItem>& chosen) {
        for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->IsActive.Set((*Items)[i] == chosen);
        OnSelect.SafeInvoke(chosen);
    }
};

/// Like `TroopsSliderContext`, but the selection starts at 0 each time the maximum is set.
class ResettableTroopsSliderContext : public TroopsSliderContext {
    VANTREL_OBJECT(ResettableTroopsSliderContext)
    using TroopsSliderContext::Set;
    void Set(int32_t maxQuantity) override;
};

}
