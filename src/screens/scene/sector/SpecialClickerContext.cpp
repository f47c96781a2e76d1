#include "screens/scene/sector/SpecialClickerContext.h"

#include "base/Register.h"
#include "base/TimeSpan.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(SpecialClickerContext, RefreshableContext,
    FIELD(ClickerVisibility), FIELD(ClickerIconIndex), FIELD(UnitType), FIELD(FreeQueueIcon), FIELD(Done),
    FIELD(IsLoading), FIELD(ClickerLoadProgress), FIELD(ClickerTimer), FIELD(ClickerCount), FIELD(ClickerTextValue),
    FIELD(ClickerAnimationTrigger), FIELD(CounterIndicatorVisibility), FIELD(CounterIndicatorValue),
    FIELD(LocationsCount), FIELD(MinesCount), FIELD(CounterIconIndex), METHOD(OnClickClicker))

void SpecialClickerContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}

/// Updates the bubble above the building. While the building works, for example trains troops, the bubble shows the
/// progress. So it also needs a refresh when only time has passed (`EnableOnNormalized`). While the bubble offers to
/// collect something, it needs this too, because not each collection raises an event.
void SpecialClickerContext::Refresh(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    ClickerIconIndex.Set(Type());
    CounterIconIndex.Set(Type());
    Show(user, *building);
    if (IsLoading || Done)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void SpecialClickerContext::ShowCount(int64_t count, bool isZeroShown) {
    CounterIndicatorValue.Set(count);
    CounterIndicatorVisibility.Set(count > 0 || isZeroShown);
}

void SpecialClickerContext::ShowTroops(int32_t typeId) {
    UnitType.Set(typeId);
    if (typeId > 0) ClickerIconIndex.Set(SpecialClickerType::Units);
}

void SpecialClickerContext::ShowCollected(int64_t count) {
    ClickerTextValue.SetFormat("+{0}", FormatHelper::Amount(count));
    ClickerAnimationTrigger.Set(false);
    ClickerAnimationTrigger.Set(true);
}

void SpecialClickerContext::ShowProgress(std::optional<int32_t> percent, std::optional<TimeSpan> left) {
    IsLoading.Set(percent.has_value());
    ClickerLoadProgress.Set(static_cast<float>(percent.value_or(0)) / 100);
    ClickerTimer.Set(percent && left && left->TotalSeconds() > 1
                         ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Short)
                         : String(""));
}

}
