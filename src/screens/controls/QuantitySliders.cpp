#include "screens/controls/QuantitySliders.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "model/army/TroopsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"

namespace vantrel {

VANTREL_TYPE(SliderControlBaseContext, RefreshableContext,
    FIELD(InputSelectorValue), FIELD(CanIncrease), FIELD(CanDecrease), FIELD(MaxQuantity), FIELD(MinQuantity),
    FIELD(MinQuantityLabel), FIELD(SliderSelectorValue), METHOD(IncreaseSelectedQuantity),
    METHOD(DecreaseSelectedQuantity))
VANTREL_TYPE(BlackMarketSliderContext, SliderControlBaseContext)
VANTREL_TYPE(TroopsSliderContext, SliderControlBaseContext, FIELD(SpareCount), FIELD(FringeValue))
VANTREL_TYPE(SliderSimpleContext, SliderControlBaseContext)

static int32_t ToQuantity(double slider) { return static_cast<int32_t>(RoundHalfToEven(slider)); }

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

void SliderControlBaseContext::SetRange(int32_t minimum, int32_t maximum) {
    _least = std::min(minimum, maximum);
    MinQuantity.Set(_least);
    MinQuantityLabel.Set(_least);
    if (!MaxQuantity.Set(maximum)) SetValue(Value());
}

void SliderControlBaseContext::SetValue(int32_t quantity) {
    InputSelectorValue.Set(quantity);
    CanIncrease.Set(Value() < MaxQuantity);
    CanDecrease.Set(Value() > _least);
    SetSpareCountValue();
}

void SliderControlBaseContext::Reset(const UserReadGuard& user) {
    SetValue(0);
    SetAvailableQuantity(user);
}

void SliderControlBaseContext::Step(int32_t difference) {
    const bool canStep = difference > 0 ? CanIncrease : CanDecrease;
    if (canStep) SetValue(Value() + difference);
}

void SliderControlBaseContext::OnSlider() {
    SetValue(ToQuantity(SliderSelectorValue));
    OnSelectedValueChanged.Raise(Value());
}

void BlackMarketSliderContext::Set(const UserReadGuard& user, const Ref<const Resources>& price,
                                   vantrel::SliderSelectableType type) {
    _price = price;
    Set(user, type);
}

/// Sets the maximum to the number of items that the player can pay for. Construction blocks are only useful for the
/// levels of the logistics centre. So the player can't buy more of them than its remaining levels cost.
void BlackMarketSliderContext::SetAvailableQuantity(const UserReadGuard& user) {
    if (!_price) return;
    const auto& owned = *user.Resources().Raw();
    const auto available =
        SliderSelectableType == vantrel::SliderSelectableType::ConstructionBlock
            ? UnitBuyingQuantityHelper::CalculateAvailableConstructionBlocksQuantity(user, owned, *_price)
            : UnitBuyingQuantityHelper::CalculateAvailableQuantity(owned, *_price);
    // If the player can buy several items, at least one must be selected. If the player can buy only one, a slider from
    // 1 to 1 couldn't move, so it goes from 0 to 1.
    SetRange(available > 1 ? 1 : 0, available);
}

void TroopsSliderContext::Set(const UserReadGuard& user, std::optional<int32_t> typeId,
                              std::optional<double> maxAntigen) {
    _typeId = typeId;
    _maxAntigen = maxAntigen;
    SetAvailableQuantity(user);
}

/// A tower can turn troops into mutants, which uses up its antigen. Sets `FringeValue` to the number of troops for
/// which there is enough antigen. If `_maxAntigen` is null, the troops aren't mutated, so the player can select all of
/// them.
void TroopsSliderContext::SetAvailableQuantity(const UserReadGuard& user) {
    if (!_typeId || !_maxAntigen) return void(FringeValue.Set(MaxValue()));
    // The antigen that one soldier costs is a negative number. If the number isn't negative, this type can't be
    // mutated.
    const auto antigenOfOne = user.Troops().TroopsToAntigenWithBonuses(*_typeId, 1);
    // `_maxAntigen` is the antigen that remains after the current selection. To find the limit for the whole selection,
    // add the antigen that the selected troops cost.
    const auto totalAntigen =
        *_maxAntigen + (Value() > 0 ? std::abs(user.Troops().TroopsToAntigenWithBonuses(*_typeId, Value())) : 0);
    const auto affordableCount =
        antigenOfOne < 0 ? std::min(std::abs(static_cast<int32_t>(totalAntigen / antigenOfOne)), MaxValue()) : 0;
    FringeValue.Set(affordableCount);
}

void SliderSimpleContext::Set(const State& state) {
    SetRange(state.MinQuantity, state.MaxQuantity);
    SetValue(state.SelectorValue);
}

}
