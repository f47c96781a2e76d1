#include "view/binding/WidgetBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "services/text/Localized.h"
#include "view/shell/VideoManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

static constinit Logger Log("TabManagerBinding");

VANTREL_TYPE(TabManagerBinding, NumericBinding)
VANTREL_TYPE(YoutubeVideoBinding::Loader, Object, FIELD(IsInverted), FIELD(Target))
VANTREL_TYPE(YoutubeVideoBinding, PropertyBinding, FIELD(Loaders), METHOD(OnClick))
VANTREL_TYPE(UUISliderBinding, CustomBoundsNumericBinding,
    FIELD(Direction), FIELD(InitialValue), FIELD(IsLockable), FIELD(UiSliderReceiver), FIELD(MinValueOutPath),
    FIELD(MaxValueOutPath))

void TabManagerBinding::WhenCreated() {
    _tabs = Node()->Get<BaseTabManager>();
    if (!_tabs) return Log.ErrorFormat("TabManager wasn't found: {0}", *this);
    _tabs->OnSelectedIndexChanged.Subscribe({this, &TabManagerBinding::WhenSelected});
}
void TabManagerBinding::ApplyNewValue(double value) {
    if (_tabs) _tabs->SetSelectedIndex(static_cast<int32_t>(value));
}
void TabManagerBinding::WhenSelected() { SetNumericValue(_tabs->SelectedIndex()); }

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

void UUISliderBinding::WhenCreated() {
    if (!UiSliderReceiver) UiSliderReceiver = Node()->Get<UUICustomSlider>();
}

void UUISliderBinding::RegisterPaths() {
    PollingCustomBoundsNumericBinding::RegisterPaths();
    RegisterNotEmptyPath(MinValueOutPath);
    RegisterNotEmptyPath(MaxValueOutPath);
}

/// Connects the slider to the properties of its context. Also writes the bounds, `Min` and `Max`, to two of them.
void UUISliderBinding::Bind() {
    PollingCustomBoundsNumericBinding::Bind();
    const auto setProperty = [this](const BindingPath& path, double value) {
        if (!path.Empty()) PropertiesHelper::SetNumber(FindProperty(path), value);
    };
    setProperty(MinValueOutPath, Min);
    setProperty(MaxValueOutPath, Max);
}

/// Disables the slider if the player has no choice, and enables it otherwise. For example, the player can't choose a
/// number of units if there are none (`Max` is 0) or only one (`Max` is 1).
void UUISliderBinding::UpdateLock() {
    if (!IsLockable || StopValue < 0) return;
    _isLocked = Max <= 0 || Max == 1;
    UiSliderReceiver->SetInteractable(!_isLocked);
}

/// Returns the position of the slider, from 0 to 1. This function is called in each frame, so it also locks the slider
/// if the player has nothing to choose.
double UUISliderBinding::GetValue() {
    if (!UiSliderReceiver) return 0;
    UpdateLock();
    // The player can't move a locked slider. Return the position of `Max`, so that the property becomes `Max`. For
    // example, if there is only one unit, the property becomes 1.
    if (_isLocked) return 1;
    // The slider stores a number between `Min` and `Max`. Convert it to a position.
    const double chosenNumber = UiSliderReceiver->Value();
    return DataToSlider(chosenNumber);
}

void UUISliderBinding::SetValue(double part) {
    if (!UiSliderReceiver) return;
    // A slider ends at `Max`, but the player can move it only up to `StopValue`. For example, there are 100 units, but
    // the player can afford only 30. A `StopValue` of 1 or less is ignored: then pass 0, which means no limit.
    UiSliderReceiver->SetStopValue(StopValue > 1 && Max > 0 ? StopValue : 0);
    UiSliderReceiver->SetMinValue(static_cast<float>(Min));
    UiSliderReceiver->SetMaxValue(static_cast<float>(Max));
    UiSliderReceiver->SetValue(static_cast<float>(SliderToData(part)));
}

}
