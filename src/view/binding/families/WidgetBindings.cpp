#include "view/binding/families/WidgetBindings.h"

#include <utility>

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "services/text/Localized.h"
#include "view/shell/VideoManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

static constinit Logger Log("TabManagerBinding");

VANTREL_TYPE(TabManagerBinding, NumericBinding, "Assets.Core.Views.Binding.TabManagerBinding")
VANTREL_TYPE(DiscountBinding, PropertyBinding, "Assets.Core.Views.Binding.DiscountBinding",
    FIELD(DiscountType), FIELD(TabManager))
VANTREL_TYPE(ProgressBinding::ProgressHolder, Object, "Assets.Core.Views.Binding.ProgressBinding+ProgressHolder",
    FIELD(ProgressBar), FIELD(ProgressBarOffset))
VANTREL_TYPE(ProgressBinding, NumericBinding, "Assets.Core.Views.Binding.ProgressBinding", FIELD(Progresses))
VANTREL_TYPE(ViralityProgressItem, Object, "Assets.Core.Views.Binding.ViralityProgressItem",
    FIELD(Quantity), FIELD(ProgressValue))
VANTREL_TYPE(ViralityProgressBinding, NumericBinding, "Assets.Core.Views.Binding.ViralityProgressBinding",
    FIELD(Slider), FIELD(Values))
VANTREL_TYPE(YoutubeVideoBinding::Loader, Object, "Assets.Core.Views.Binding.YoutubeVideoBinding+Loader",
    FIELD(IsInverted), FIELD(Target))
VANTREL_TYPE(YoutubeVideoBinding, PropertyBinding, "Assets.Core.Views.Binding.YoutubeVideoBinding",
    FIELD(Loaders), METHOD(OnClick))
VANTREL_TYPE(IntFieldBinding, NumericBinding, "Assets.Core.Views.Binding.IntFieldBinding",
    FIELD(FieldName), FIELD(Behaviour))

void TabManagerBinding::WhenCreated() {
    _tabs = Node()->Get<BaseTabManager>();
    if (!_tabs) return Log.ErrorFormat("TabManager wasn't found: {0}", *this);
    _tabs->OnSelectedIndexChanged.Subscribe({this, &TabManagerBinding::WhenSelected});
}
void TabManagerBinding::ApplyNewValue(double value) {
    if (_tabs) _tabs->SetSelectedIndex(static_cast<int32_t>(value));
}
void TabManagerBinding::WhenSelected() { SetNumericValue(_tabs->SelectedIndex()); }

void DiscountBinding::Bind() {
    PropertyBinding::Bind();
    if (TabManager) TabManager->OnSelectedIndexChanged.Subscribe({this, &DiscountBinding::SetDiscountOfTab});
}
void DiscountBinding::Unbind() {
    PropertyBinding::Unbind();
    if (TabManager) TabManager->OnSelectedIndexChanged.Unsubscribe({this, &DiscountBinding::SetDiscountOfTab});
}
void DiscountBinding::SetDiscountOfTab() {
    const int32_t tab = TabManager ? TabManager->SelectedIndex() : -1;
    if (tab < 0) return;
    PropertiesHelper::SetNumber(Found(), DiscountType && tab < DiscountType.Count() ? DiscountType[tab] : -1);
}

void ProgressBinding::ApplyNewValue(double value) {
    if (!Progresses) return;
    for (const auto& each : Progresses)
        if (const auto bar = each ? each->ProgressBar.As<IProgressBar>() : nullptr)
            bar->SetValue(static_cast<float>(value) + each->ProgressBarOffset);
}

/// Shows the number of invited friends (`value`) in the bar. `Values` contains milestones. For example, the bar is at
/// 0.2 for 1 friend and at 0.4 for 5 friends. Then it is at 0.3 for 3 friends, halfway between these milestones. If the
/// number is below the first milestone or above the last one, the bar doesn't change.
void ViralityProgressBinding::ApplyNewValue(double value) {
    const auto bar = Slider ? Slider->Get<IProgressBar>() : nullptr;
    if (!bar || !Values) return;
    for (int32_t i = 0; i < Values.Count(); ++i) {
        const auto& next = *Values[i];
        if (value > next.Quantity) continue;
        if (value == next.Quantity) return bar->SetValue(next.ProgressValue);
        // The number is below the first milestone, so leave the bar as it is.
        if (i == 0) return;
        const auto& previous = *Values[i - 1];
        // 0 at the previous milestone, 1 at the next one
        const double share = (value - previous.Quantity) / (next.Quantity - previous.Quantity);
        return bar->SetValue(
            static_cast<float>(previous.ProgressValue + (next.ProgressValue - previous.ProgressValue) * share));
    }
}

/// Opens the video. Further taps are ignored until it has opened or failed.
void YoutubeVideoBinding::OnClick() {
    if (_isOpening) return;
    _isOpening = true;
    ShowLoaders(true);
    const Action<> onOpenedOrFailed(this, &YoutubeVideoBinding::OnOpenedOrFailed);
    VideoManager::PlayYoutubeVideo(PropertiesHelper::GetText(Found()), onOpenedOrFailed, [onOpenedOrFailed] {
        onOpenedOrFailed();
        AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-settings-help-video-failed"));
    });
}
void YoutubeVideoBinding::OnOpenedOrFailed() {
    _isOpening = false;
    ShowLoaders(false);
}
void YoutubeVideoBinding::ShowLoaders(bool isOpening) {
    for (const auto& loader : Loaders)
        if (loader->Target) loader->Target->SetActive(isOpening != loader->IsInverted);
}

void IntFieldBinding::ApplyNewValue(double value) {
    const auto* field = Behaviour ? Behaviour->GetType().FindMember(FieldName.View()) : nullptr;
    // Only a field of the type `int32_t` can be set.
    if (!field || !field->IsStored() || field->type != TypeOf<int32_t>) return;
    Value::Set(*Behaviour, *field, Value::Of(static_cast<int32_t>(value)));
}

}
