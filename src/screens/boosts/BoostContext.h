#pragma once

#include "screens/boosts/JobContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for an item that the player can use to save time.
class BoostItemContext : public Context {
    VANTREL_OBJECT(BoostItemContext)
public:
    struct Params {
        Ref<const BlackMarketItem> Item;
        int32_t Count;
        Action<int32_t> OnUse;
    };
    StringProperty Name;
    StringProperty Picture;
    /// The time that the item saves, as a duration or in percent.
    StringProperty AccelerationValue;
    StringProperty AmountInStock;
    BoolProperty IsInStock;

    void Set(const Params& params);
    void OnUseItem();

private:
    Params _params{};
};

/// The screens where the player can speed up a job with items or with gold.
class BoostContext : public FormContext<BoostState> {
    VANTREL_OBJECT(BoostContext)
public:
    Child<JobContext> Job{JobContext::Ways::OnlyPaying, DateFormatModes::Full};
    /// The price in screws, a resource for outposts. 0 if the player can't pay with screws.
    DoubleProperty BoostWithScrewsCost;
    StringProperty UnitTypeName, UnitsCount;
    /// True if the progress of the job is known. For a queue of troops, only the remaining time is known.
    BoolProperty HasProgress;
    Child<ContextList<BoostItemContext>> Boosts;

    void OnBoostWithScrews();
    void OnBuyBoosts();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowItems(const UserReadGuard& user);
    void UseItem(int32_t itemId);

    /// Items that were shown before. Used-up items stay in the list, so that the rows below don't move under the
    /// player's finger.
    List<int32_t> _shownItemIds = List<int32_t>::New();
};

}
