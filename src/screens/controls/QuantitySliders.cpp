#include "screens/controls/QuantitySliders.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"

namespace vantrel {

VANTREL_TYPE(SliderControlBaseContext, RefreshableContext,
    "Assets.Mobile.ViewModel.Base.Controls.SliderControlBaseContext", FIELD(InputSelectorValue),
    FIELD(MaxQuantity), FIELD(MinQuantity), FIELD(MinQuantityLabel), FIELD(SliderSelectorValue),
    METHOD(IncreaseSelectedQuantity), METHOD(DecreaseSelectedQuantity))
VANTREL_TYPE(BlackMarketSliderContext, SliderControlBaseContext,
    "Assets.Mobile.ViewModel.Base.Controls.BlackMarketSliderContext")
VANTREL_TYPE(TroopsSliderContext, SliderControlBaseContext, "Assets.Mobile.ViewModel.Base.Controls.TroopsSliderContext",
    FIELD(SpareCount), FIELD(FringeValue))
VANTREL_TYPE(ResettableTroopsSliderContext, TroopsSliderContext,
    "Assets.Mobile.ViewModel.Base.Controls.ResettableTroopsSliderContext")
VANTREL_TYPE(SliderSimpleContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Controls.SliderSimpleContext",
    FIELD(MinQuantity), FIELD(MaxQuantity), FIELD(InputSelectorValue), FIELD(SliderSelectorValue),
    METHOD(IncreaseValue), METHOD(DecreaseValue))

static int32_t Whole(double slider) { return static_cast<int32_t>(RoundHalfToEven(slider)); }

SliderControlBaseContext::SliderControlBaseContext() {
    InputSelectorValue.OnChange.Subscribe(_onInput);
    SliderSelectorValue.OnChange.Subscribe(_onSlider);
    MaxQuantity.OnChange.Subscribe(_onMax);
}
SliderControlBaseContext::~SliderControlBaseContext() = default;

void SliderControlBaseContext::Set(const UserReadGuard& user, vantrel::SliderSelectableType type) {
    SliderSelectableType = type;
    SetAvailableQuantity(user);
}

void SliderControlBaseContext::Set(int32_t maxQuantity) {
    _least = 0;
    MaxQuantity.Set(maxQuantity);
    MinQuantity.Set(1);
    MinQuantityLabel.Set(1);
    InputSelectorValue.Set(0);
    SliderSelectorValue.Set(0);
}

void SliderControlBaseContext::SetRange(int32_t least, int32_t most) {
    _least = std::min(least, most);
    MaxQuantity.Set(most);
    MinQuantity.Set(_least);
    MinQuantityLabel.Set(_least);
    SetValue(_least);
}

void SliderControlBaseContext::SetValue(int32_t quantity) {
    InputSelectorValue.Set(quantity);
    SetSpareCountValue();
}

void SliderControlBaseContext::Reset(const UserReadGuard& user) {
    SetValue(0);
    SetAvailableQuantity(user);
}

void SliderControlBaseContext::Step(int32_t by) {
    const auto now = Whole(SliderSelectorValue);
    if (by > 0 ? now < MaxQuantity : now > MinQuantity) SliderSelectorValue.Set(now + by);
}

void SliderControlBaseContext::OnInput() {
    SliderSelectorValue.Set(InputSelectorValue);
    SetSpareCountValue();
}

void SliderControlBaseContext::OnSlider() {
    SetValue(Whole(SliderSelectorValue));
    OnSelectedValueChanged.Raise(Value());
}

void BlackMarketSliderContext::Set(const UserReadGuard& user, const Ref<const Resources>& price,
                                   vantrel::SliderSelectableType type) {
    _price = price;
    Set(user, type);
}

void BlackMarketSliderContext::SetAvailableQuantity(const UserReadGuard& user) {
    if (!_price) return;
    const auto& has = *user.Resources().Raw();
    const auto available =
        SliderSelectableType == vantrel::SliderSelectableType::ConstructionBlock
            ? UnitBuyingQuantityHelper::CaltulateAvalaibelConstructionBlocksQuantity(user, has, *_price)
            : UnitBuyingQuantityHelper::CaltulateAvalaibelQuantity(has, *_price);
    MinQuantity.Set(available > 1 ? 1 : 0);
    MinQuantityLabel.Set(MinQuantity);
    MaxQuantity.Set(available);
}

void TroopsSliderContext::Set(int32_t maxQuantity) {
    MaxQuantity.Set(maxQuantity);
    SetSpareCountValue();
    MarkAsDirtyAndResubscribe();
}

void TroopsSliderContext::Set(const UserReadGuard& user, std::optional<int32_t> typeId,
                              std::optional<double> maxAntigen) {
    _typeId = typeId;
    _maxAntigen = maxAntigen;
    SetAvailableQuantity(user);
}

void TroopsSliderContext::SetAvailableQuantity(const UserReadGuard& user) {
    if (!_typeId || !_maxAntigen) return void(FringeValue.Set(MaxValue()));
    const auto each = user.Troops().TroopsToAntigenWithBonuses(*_typeId, 1);
    // What is chosen already has its share of the budget.
    const auto budget =
        *_maxAntigen + (Value() > 0 ? std::abs(user.Troops().TroopsToAntigenWithBonuses(*_typeId, Value())) : 0);
    FringeValue.Set(each < 0 ? std::min(std::abs(static_cast<int32_t>(budget / each)), MaxValue()) : 0);
}

void ResettableTroopsSliderContext::Set(int32_t maxQuantity) {
    TroopsSliderContext::Set(maxQuantity);
    MinQuantity.Set(0);
    MinQuantityLabel.Set(0);
    InputSelectorValue.Set(0);
    SliderSelectorValue.Set(0);
}

int32_t SliderSimpleContext::RoundToInt(double value) { return Whole(value); }

void SliderSimpleContext::Set(const State& state) {
    MinQuantity.Set(state.MinQuantity);
    MaxQuantity.Set(state.MaxQuantity);
    InputSelectorValue.Set(state.SelectorValue);
    OnInput();
}

void SliderSimpleContext::OnInput() {
    SliderSelectorValue.Set(InputSelectorValue);
    OnChange.Raise();
}

void SliderSimpleContext::IncreaseValue() {
    if (const auto now = Whole(SliderSelectorValue); now < MaxQuantity) SliderSelectorValue.Set(now + 1);
}
void SliderSimpleContext::DecreaseValue() {
    if (const auto now = Whole(SliderSelectorValue); now > MinQuantity) SliderSelectorValue.Set(now - 1);
}

void SliderSimpleContext::OnEnabled() {
    InputSelectorValue.OnChange.Subscribe(_onInput);
    SliderSelectorValue.OnChange.Subscribe(_onSlider);
}
void SliderSimpleContext::OnDisabled() {
    InputSelectorValue.OnChange.Unsubscribe(_onInput);
    SliderSelectorValue.OnChange.Unsubscribe(_onSlider);
}

}
