#pragma once

#include <algorithm>
#include <optional>

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;

/// The kind of things that the player buys. `ConstructionBlock` has an additional limit: the player can't buy more
/// blocks than the remaining levels of the logistics centre cost. `Varia` stands for all other things.
VANTREL_ENUM(SliderSelectableType, int32_t, Varia = 0, ConstructionBlock = 1)

/// A number that the player can type. `limit` corrects numbers that aren't allowed. For example, if the maximum is 100
/// and the player types 500, `limit` returns 100.
class QuantityProperty : public IntProperty {
public:
    explicit QuantityProperty(Func<int32_t(int32_t)> limit) : _limit(std::move(limit)) {}

protected:
    /// Stores the number after correcting it with `_limit`. After a correction, the input field still shows what the
    /// player has typed. So notify the input field, even if the stored number is the same as before.
    bool SetImpl(int32_t value, bool forceNotify) override {
        const int32_t corrected = _limit(value);
        return IntProperty::SetImpl(corrected, forceNotify || corrected != value);
    }

private:
    const Func<int32_t(int32_t)> _limit;
};

/// Lets the player choose a quantity. The player can type a number, move a slider or tap the buttons for one more and
/// one less. The chosen quantity is kept when the limits change, unless it is outside the new limits. To suggest a
/// quantity for a new item, call `SetValue`.
class SliderControlBaseContext : public RefreshableContext {
    VANTREL_OBJECT(SliderControlBaseContext)
public:
    SliderControlBaseContext();
    ~SliderControlBaseContext() override;

    QuantityProperty InputSelectorValue{
        [this](int32_t typed) { return std::clamp(typed - typed % Unit, _least, std::max(MaxValue(), _least)); }};
    BoolProperty CanIncrease, CanDecrease;
    IntProperty MaxQuantity;
    IntProperty MinQuantity;
    IntProperty MinQuantityLabel;
    DoubleProperty SliderSelectorValue;
    /// Raised with the quantity after each change.
    Notice<int32_t> OnSelectedValueChanged;
    /// The quantity is always a multiple of this number.
    int32_t Unit = 1;

    int32_t Value() const { return InputSelectorValue; }
    int32_t MaxValue() const { return MaxQuantity; }

    void Set(const UserReadGuard& user, vantrel::SliderSelectableType type);
    void Set(const UserReadGuard& user) { SetAvailableQuantity(user); }
    void Set(vantrel::SliderSelectableType type) { SliderSelectableType = type; }
    virtual void Set(int32_t maxQuantity) { SetRange(0, maxQuantity); }
    void SetRange(int32_t least, int32_t most);
    /// Sets the quantity. Numbers outside the limits are changed to the nearest allowed number.
    virtual void SetValue(int32_t quantity);
    void SetMaxQuantity() { SetValue(MaxQuantity); }
    void Reset(const UserReadGuard& user);
    void Reset() { SetValue(0); }

    void IncreaseSelectedQuantity() { Step(Unit); }
    void DecreaseSelectedQuantity() { Step(-Unit); }

protected:
    vantrel::SliderSelectableType SliderSelectableType = vantrel::SliderSelectableType::Varia;

    virtual void SetSpareCountValue() {}
    virtual void SetAvailableQuantity(const UserReadGuard& user) {}

private:
    void Step(int32_t by);
    void OnInput() { SliderSelectorValue.Set(InputSelectorValue); }
    void OnSlider();
    void OnMax() { SetValue(Value()); }

    int32_t _least = 0;
    const Action<> _onInput{this, &SliderControlBaseContext::OnInput};
    const Action<> _onSlider{this, &SliderControlBaseContext::OnSlider};
    const Action<> _onMax{this, &SliderControlBaseContext::OnMax};
};

/// Chooses how many items to buy. The maximum is the number that the player can pay for.
class BlackMarketSliderContext : public SliderControlBaseContext {
    VANTREL_OBJECT(BlackMarketSliderContext)
public:
    using SliderControlBaseContext::Set;
    void Set(const UserReadGuard& user, const Ref<const Resources>& price,
             vantrel::SliderSelectableType type = vantrel::SliderSelectableType::Varia);

protected:
    void SetAvailableQuantity(const UserReadGuard& user) override;

private:
    Ref<const Resources> _price;
};

/// Chooses a number of troops of one type. A tower can turn troops into mutants, which uses up its antigen. Then
/// `FringeValue` is the largest number of troops for which there is enough antigen. Otherwise it is the maximum.
class TroopsSliderContext : public SliderControlBaseContext {
    VANTREL_OBJECT(TroopsSliderContext)
public:
    /// The number of troops that can still be added to the selection.
    IntProperty SpareCount;
    IntProperty FringeValue;

    using SliderControlBaseContext::Set;
    void Set(const UserReadGuard& user, std::optional<int32_t> typeId, std::optional<double> maxAntigen);

    bool IsEntirelySelected() const { return Value() != 0 && Value() == MaxQuantity; }
    int32_t SpareCountForSelection() const { return std::max(MaxQuantity - Value(), 0); }

protected:
    void SetSpareCountValue() override { SpareCount.Set(SpareCountForSelection()); }
    void SetAvailableQuantity(const UserReadGuard& user) override;

private:
    std::optional<int32_t> _typeId;
    std::optional<double> _maxAntigen;
};

/// A slider whose limits and quantity are set together.
class SliderSimpleContext : public SliderControlBaseContext {
    VANTREL_OBJECT(SliderSimpleContext)
    struct State {
        int32_t MinQuantity, MaxQuantity, SelectorValue;
    };
    using SliderControlBaseContext::Set;
    void Set(const State& state);
};

}
