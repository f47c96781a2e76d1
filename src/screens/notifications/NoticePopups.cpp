/*
 * Fills notice popups from the state each one was opened with. The maintenance popup writes its
 * description in `Initialize`, while `Refresh` recomputes the remaining time and closes the popup
 * once none is left. The other two fill their fields in `Set`, and the feature popup closes
 * instead if its lookup finds nothing.
 */
#include "screens/notifications/NoticePopups.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/messages/GlobalMessage.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/features/OpenedFeatures.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(ServiceMessagePopupContext, PopupContextRefreshableBase, FIELD(ActiveTo), FIELD(Description))
VANTREL_TYPE(TimerPopupContext, PopupContextBase, FIELD(TextInfo), FIELD(Timer))
VANTREL_TYPE(OpenedFeaturePopupContext, PopupContextBase, FIELD(Name), FIELD(Description), FIELD(Picture))

void ServiceMessagePopupContext::Initialize(const UserReadGuard&) {
    int32_t minutes;
    // The message text carries the duration as a number of minutes, so "90" becomes a 90-minute
    // span. If parsing fails, `Description` keeps its initial "".
    if (TryParse(CurrentState->Message->ServiceText.ViewOrEmpty(), minutes))
        Description.SetLocalizedValue(
            "popups-UpdateCounterEventPopup-description",
            FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(minutes), DateFormatModes::ThreeValues));
}

void ServiceMessagePopupContext::Refresh(const UserReadGuard& user) {
    const auto end = CurrentState->Message->ActiveTo;
    // Without an end time, `left` is zero, so this same call closes the popup.
    const auto left = end ? *end - user.Normalization().Time() : TimeSpan();
    ActiveTo.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::ThreeValues));
    if (left <= TimeSpan()) ClosePopup();
}

void TimerPopupContext::Set() {
    TextInfo.Set(CurrentState()->Message);
    Timer->Set(CurrentState()->Deadline());
}

void OpenedFeaturePopupContext::Set() {
    const auto feature = OpenedFeature::GetForPopup(CurrentState()->PlayerLevel);
    if (!feature) return ClosePopup();
    Name.Set(feature->Name());
    Description.Set(feature->Description());
    Picture.Set(feature->Picture());
}

}
