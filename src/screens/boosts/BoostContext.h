#pragma once

#include "screens/boosts/JobContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// An item of the player's that shortens what the form is about.
class BoostItemContext : public SimpleContext {
    VANTREL_OBJECT(BoostItemContext)
public:
    struct Params {
        Ref<const BlackMarketItem> Item;
        int32_t Count;
        Action<int32_t> OnUse;
    };
    StringProperty Name;
    StringProperty Picture;
    /// A time or a percentage.
    StringProperty AccelerationValue;
    StringProperty AmountInStock;
    BoolProperty IsInStock;

    void Set(const Params& params);
    void OnUseItem();

private:
    Params _params{};
};

/// The forms on which the player has something sooner: with his items, or for gold.
class BoostContext : public FormContext<BoostState> {
    VANTREL_OBJECT(BoostContext)
public:
    Child<JobContext> Job{JobContext::Ways::OnlyPaying, DateFormatModes::Full};
    /// In screws; 0 when those can't be used.
    DoubleProperty BoostWithScrewsCost;
    StringProperty UnitTypeName, UnitsCount;
    /// A queue has only a time.
    BoolProperty HasProgress;
    Child<ContextList<BoostItemContext>> Boosts;

    void OnBoostWithScrews();
    void OnBuyBoosts();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void UseItem(int32_t itemId);

    /// Those that are used up keep their places: the next tap isn't meant for what would come there.
    List<int32_t> _shown = List<int32_t>::New();
};

}
