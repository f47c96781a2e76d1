#pragma once

#include <vector>

#include "screens/controls/QuantitySliders.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/MarketOffers.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for an offer of the market or for an item of the player.
class MarketOfferContext : public Context {
    VANTREL_OBJECT(MarketOfferContext)
    Child<TrophyItemContext> ItemContext;
    StringProperty Name, Description;
    Child<ResourcesContext> ItemPrice;
    /// The price without the discount. "" if there is no discount.
    StringProperty OldPrice;
    Child<ContextList<TrophyItemContext>> Missed;
    IntProperty Amount;
    StringProperty TimeLeft;
    BoolProperty CanBuy, CanBuyAndUse, CanUse;
    /// If true, the button for using an item stays visible after the last item was used, so that other buttons don't
    /// move under the player's finger.
    BoolProperty KeepsUse;
    StringProperty UseText;
    /// True if the player can choose a quantity. `ItemPrice` is then the total price.
    BoolProperty HasQuantity;
    Child<BlackMarketSliderContext> Slider;

    static String KeyOf(const MarketOffer& offer);
    void Set(const UserReadGuard& user, const MarketOffer& offer);
    /// Updates the remaining time of the offer or effect. Returns true if this time has just ended.
    bool ShowTimeLeft(DateTime now);
    /// Updates the remaining times of all rows. Returns true if one of them has just ended.
    static bool ShowTimesLeft(const UserReadGuard& user, ContextList<MarketOfferContext>& rows);
    void OnBuy() {
        _awaitsPurchase = true;
        Do(_offer.Buy);
    }
    void OnBuyAndUse() { Do(_offer.BuyAndUse); }
    void OnUse();

protected:
    void SetUp() override { Slider->OnSelectedValueChanged.Subscribe({this, &MarketOfferContext::ShowPrice}); }

private:
    void Do(const Action<int32_t>& action);
    void ShowPrice(int32_t count);

    MarketOffer _offer;
    bool _wasUseTapped = false;
    /// True after a tap on the button for buying, until the purchase has changed `MarketOffer::Purchases`. The row then
    /// resets the selected quantity.
    bool _awaitsPurchase = false;
};

/// A category with its items. A tap on the title expands or collapses it.
class MarketSectionContext : public Context {
    VANTREL_OBJECT(MarketSectionContext)
    StringProperty Title;
    /// The picture of the first item.
    Child<TrophyItemContext> Icon;
    /// The number of items that the player can still buy today.
    StringProperty Limit;
    /// The number of items that the player owns.
    IntProperty Count;
    BoolProperty IsOpen;
    Child<ContextList<MarketOfferContext>> Items;

    Categories Category{};
    Action<> OnToggle;
    void OnClick() { OnToggle.SafeInvoke(); }
};

/// The base class of the black market and of the player's items. The screen has tabs with categories. Only one category
/// is expanded at a time.
class MarketFormContext : public FormContext<BlackMarketState> {
    VANTREL_OBJECT(MarketFormContext)
    IntProperty TabIndex;
    Child<ContextList<MarketSectionContext>> Sections;
    IntProperty SectionToShow{-1};  // index of the category that the screen was opened for
    BoolProperty IsEmpty;

protected:
    using Tab = std::vector<Categories>;

    MarketFormContext(std::vector<Tab> tabs, MarketView view) : _tabs(std::move(tabs)), _view(view) {}
    MarketFormContext() = default;

    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    /// Returns the category to expand if no category was requested.
    virtual Categories DefaultCategory(const UserReadGuard& user) const;
    virtual List<MarketOffer> GetOffers(const UserReadGuard& user, Categories category) const;
    /// Returns the category to expand when another screen asks for `category`. If this screen doesn't have `category`,
    /// returns the one that contains its items here.
    virtual Categories GetShownCategory(const UserReadGuard& user, Categories category) const;
    /// Returns the number of the player's items on a tab.
    int32_t CountOwned(const UserReadGuard& user, int32_t tab) const;
    const std::vector<Tab>& Tabs() const { return _tabs; }
    std::optional<Categories> OpenCategory() const { return _openCategory; }

private:
    void OnTabIndexChange();
    void Toggle(Categories category);
    int32_t TabOf(Categories category) const;
    /// Keeps the rows of used-up items, so that the rows below don't move under the player's finger.
    void KeepPlaces(Categories category, List<MarketOffer>& offers);

    std::vector<Tab> _tabs;
    MarketView _view{};
    std::optional<Categories> _openCategory;
    /// True until the next refresh, if the player has changed the tab, or if another screen has asked for a category.
    /// The refresh then expands a category. If the category that it should expand is empty, it expands the first one of
    /// the tab.
    bool _isOpening = false;
    // The numbers of running discounts, of kits left today and of skins for sale at the last refresh. When one of them
    // changes, the offers or prices have changed too, so the screen refreshes again.
    int32_t _runningDiscounts = 0;
    std::optional<int32_t> _kitsLeftToday;
    int32_t _skinsForSale = 0;
    /// The content of the expanded category at the last refresh. `KeepPlaces` finds the rows that have disappeared
    /// since then.
    struct {
        std::optional<Categories> Category;
        List<MarketOffer> Offers;
    } _shown;
};

/// The screen of the black market, `FormType::BlackMarketForm`.
class BlackMarketContext : public MarketFormContext {
    VANTREL_OBJECT(BlackMarketContext)
    BlackMarketContext();

    /// The amounts that the player can spend.
    StringProperty Gold, BlackCrystals;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    List<MarketOffer> GetOffers(const UserReadGuard& user, Categories category) const override;
    Categories GetShownCategory(const UserReadGuard& user, Categories category) const override;

private:
    void ShowPurse(const UserReadGuard& user);
};

/// The screen `FormType::MyItemsForm`. It shows active effects and the items that the player owns.
class MyItemsContext : public MarketFormContext {
    VANTREL_OBJECT(MyItemsContext)
    MyItemsContext();

    /// The number of items on each tab.
    IntProperty ActiveCount, CombatCount, RewardsCount, ResourcesCount, MiscCount;

    void ToMarket();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Categories GetShownCategory(const UserReadGuard& user, Categories category) const override;
    Categories DefaultCategory(const UserReadGuard& user) const override;
};

}
