#pragma once

#include "view/binding/ChoiceBindings.h"
#include "view/layout/VirtualLayout.h"

namespace vantrel {

/// Shows a list with the virtual layout of its node. Such a layout creates views only for visible items.
class VirtualLayoutOnCameraBinding : public Binding {
    VANTREL_OBJECT(VirtualLayoutOnCameraBinding)
    /// The property with the index of the item to scroll to.
    BindingPath ScrollPositionIndexPath;
    int32_t ScrollIndexOffset = 0;
    /// When the player sees the last item, this property is set to the number of items. The context can then load more.
    BindingPath LastIndex;

    void SelectedIndex(int32_t index) { _layout->SetItemIndexSelected(index); }
    void ResetList();
    void MovePrev() { _layout->MovePrev(); }
    void MoveNext() { _layout->MoveNext(); }

protected:
    void WhenCreated() override;
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;

private:
    void ScrollToIndex();
    void WhenLastReached(int32_t index);

    Link<IVirtualLayoutOnCameraController> _layout;
    Ref<IContextCollection> _collection;
    FoundProperty _index, _last;
};

/// Scrolls the list of its node to the beginning when one of the properties in `Paths` changes. For example, a context
/// changes such a property after it has replaced the whole list.
class UUIResetVirtualLayoutListener : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUIResetVirtualLayoutListener)
protected:
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override;
};

}
