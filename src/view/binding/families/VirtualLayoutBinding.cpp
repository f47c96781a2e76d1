#include "view/binding/families/VirtualLayoutBinding.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(VirtualLayoutOnCameraBinding, Binding, "Assets.Core.Views.Binding.VirtualLayoutOnCameraBinding",
    FIELD(ScrollPositionIndexPath), FIELD(ScrollIndexOffset), FIELD(LastIndex), METHOD(SelectedIndex),
    METHOD(ResetList), METHOD(MovePrev), METHOD(MoveNext))
VANTREL_TYPE(UUIResetVirtualLayoutListener, MultiPropertiesBinding,
    "Assets.Core.Views.EngineUI.Bindings.UUIResetVirtualLayoutListener")

void VirtualLayoutOnCameraBinding::WhenCreated() {
    _layout = Node()->Get<IVirtualLayoutOnCameraController>();
    if (!_layout)
        throw NullReferenceException(
            Format("{0}.VirtualLayoutOnCameraBinding. VirtualLayoutOnCameraController missing.", Node()->Name()));
    _layout->OnLastIndexReached().Subscribe({this, &VirtualLayoutOnCameraBinding::WhenLastReached});
}

void VirtualLayoutOnCameraBinding::RegisterPaths() {
    Binding::RegisterPaths();
    RegisterNotEmptyPath(ScrollPositionIndexPath);
    RegisterNotEmptyPath(LastIndex);
}

/// Finds the list and two optional properties: the index of the item to scroll to, and the number that is set when the
/// player reaches the end of the list.
void VirtualLayoutOnCameraBinding::Bind() {
    _collection = FollowList(Path);
    if (!_collection) return;
    if (!LastIndex.Empty()) _last = FindProperty(LastIndex);
    if (ScrollPositionIndexPath.Empty()) return;
    _index = FindProperty(ScrollPositionIndexPath);
    if (!_index) return;
    _index->OnChange.Subscribe({this, &VirtualLayoutOnCameraBinding::ScrollToIndex});
    // The list begins at item 0, so scroll only to other items.
    if (PropertiesHelper::GetInt(_index) > 0) ScrollToIndex();
}

void VirtualLayoutOnCameraBinding::Unbind() {
    _collection = nullptr;
    if (const auto index = std::exchange(_index, {}))
        index->OnChange.Unsubscribe({this, &VirtualLayoutOnCameraBinding::ScrollToIndex});
    _last = {};
}

void VirtualLayoutOnCameraBinding::OnChange() {
    if (_layout) _layout->SetCollectionContexts(_collection);
    Binding::OnChange();
}

void VirtualLayoutOnCameraBinding::ScrollToIndex() {
    SelectedIndex(PropertiesHelper::GetInt(_index) + ScrollIndexOffset);
}

void VirtualLayoutOnCameraBinding::WhenLastReached(int32_t index) {
    // If the list has already received further items, the player hasn't reached its end.
    if (!_collection || _collection->Count() != index + 1) return;
    // The context loads further items when this property changes. If loading has failed, the property already contains
    // the number of items. Set it to 0 first, so that it changes and the context tries again.
    PropertiesHelper::SetNumber(_last, 0);
    PropertiesHelper::SetNumber(_last, index + 1);
}

void VirtualLayoutOnCameraBinding::ResetList() {
    PropertiesHelper::SetNumber(_last, 0);
    _layout->ResetLayout();
}

void UUIResetVirtualLayoutListener::OnChange() {
    if (const auto list = Node()->Get<VirtualLayoutOnCameraBinding>()) list->ResetList();
    MultiPropertiesBinding::OnChange();
}

}
