#pragma once

#include "view/binding/common/ChoiceBindings.h"
#include "view/layout/VirtualLayout.h"

namespace vantrel {

/// Shows a list with the virtual layout of its node.
class VirtualLayoutOnCameraBinding : public Binding {
    VANTREL_OBJECT(VirtualLayoutOnCameraBinding)
    /// The item to scroll to, whenever that changes.
    BindingPath ScrollPositionIndexPath;
    int32_t ScrollIndexOffset = 0;
    /// Gets the number of items when the last of them is seen, so that the context loads more.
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

/// Brings the list of its node back to the beginning when one of its properties changes.
class UUIResetVirtualLayoutListener : public MultiPropertiesBinding {
    VANTREL_OBJECT(UUIResetVirtualLayoutListener)
protected:
    bool CallOnChangeOnUpdateContext() const override { return false; }
    void OnChange() override;
};

}
