#pragma once

#include "screens/boosts/BoostState.h"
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
    /// A time or a percentage.
    StringProperty AccelerationValue;
    StringProperty AmountInStock;
    IntProperty AccelerationIconId;
    BoolProperty EmitterBoost, TroopsHiringBoost, BoostSendingTroopsFlag, IsFutureBoost;

    void Set(const Params& params);
    void OnUseItem();

private:
    Params _params{};
};

/// The forms on which the player has something sooner: with his items, or for gold.
class BoostContext : public FormContext<BoostState> {
    VANTREL_OBJECT(BoostContext)
public:
    // For the bar, from which the view goes on.
    FloatProperty StartValue, LeftTime;
    StringProperty DevelopTime;
    BoolProperty ShowDuration;
    /// Until it costs nothing; "" when that won't come.
    StringProperty FreeBoostLeftTime;
    BoolProperty FreeBoostComing;
    StringProperty BoostCost;
    DoubleProperty BoostWithScrewsCost;
    BoolProperty FreeBoost;
    /// Of having it at once: there is no price, or it is on its way.
    BoolProperty HideButton;
    StringProperty UnitTypeName, UnitsCount;
    BoolProperty IsQueue, IsOrder;
    IntProperty BoostActionType;
    Child<ContextList<BoostItemContext>> Boosts;

    void OnBoost();
    void OnBoostWithScrews();
    void OnBuyBoosts();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void UseItem(int32_t itemId);

    Ref<Resources> _price;
};

}
