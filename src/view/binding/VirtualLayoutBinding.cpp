#include "view/binding/VirtualLayoutBinding.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(VirtualLayoutOnCameraBinding, Binding,
    FIELD(ScrollPositionIndexPath), FIELD(ScrollIndexOffset), FIELD(LastIndex), METHOD(SelectedIndex),
    METHOD(ResetList), METHOD(MovePrev), METHOD(MoveNext))
VANTREL_TYPE(UUIResetVirtualLayoutListener, MultiPropertiesBinding)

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

/// Finds the list and two optional properties. `_index` contains the index of the item to scroll to. `_last` is set
/// when the player reaches the end of the list, so that the context loads more items.
void VirtualLayoutOnCameraBinding::Bind() {
    _collection = FollowList(Path);
    if (!_collection) return;
    if (!LastIndex.Empty()) _last = FindProperty(LastIndex);
    if (ScrollPositionIndexPath.Empty()) return;
    _index = FindProperty(ScrollPositionIndexPath);
    if (!_index) return;
    _index->OnChange.Subscribe({this, &VirtualLayoutOnCameraBinding::ScrollToIndex});
    // A list begins at item 0 anyway, so scroll only to other items.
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
    // The player sees the item `index`. If the list has received further items in the meantime, this isn't its end.
    if (!_collection || _collection->Count() != index + 1) return;
    // The context loads further items when `_last` changes to the number of items. If loading fails, the number of
    // items stays the same. The next attempt would then set the same number, which isn't a change. So set 0 first.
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
