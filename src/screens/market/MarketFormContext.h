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

/// A row of the market, or of the player's things.
class MarketOfferContext : public SimpleContext {
    VANTREL_OBJECT(MarketOfferContext)
    Child<TrophyItemContext> ItemContext;
    StringProperty Name, Description;
    Child<ResourcesContext> ItemPrice;
    /// What it cost before; "" when it isn't cheaper now.
    StringProperty OldPrice;
    Child<ContextList<TrophyItemContext>> Missed;
    IntProperty Amount;
    StringProperty TimeLeft;
    BoolProperty CanBuy, CanBuyAndUse, CanUse;
    /// Its place stays once the player has used something there.
    BoolProperty KeepsUse;
    StringProperty UseText;
    /// The player chooses how many. The price is that of all.
    BoolProperty HasQuantity;
    Child<BlackMarketSliderContext> Slider;

    static String KeyOf(const MarketOffer& offer);
    void Set(const UserReadGuard& user, const MarketOffer& offer);
    /// While time passes. True when it has just run out.
    bool ShowTimeLeft(DateTime now);
    void OnBuy() {
        _isBuying = true;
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
    bool _hasUsed = false;
    bool _isBuying = false;
};

/// Everything of one category. Its title shows it, or hides it again.
class MarketSectionContext : public SimpleContext {
    VANTREL_OBJECT(MarketSectionContext)
    StringProperty Title;
    /// Of the first thing in it.
    Child<TrophyItemContext> Icon;
    /// How many can still be bought today.
    StringProperty Limit;
    /// How many the player has.
    IntProperty Count;
    BoolProperty IsOpen;
    Child<ContextList<MarketOfferContext>> Items;

    Categories Category{};
    Action<> OnToggle;
    void OnClick() { OnToggle.SafeInvoke(); }
};

/// Base of the black market and of the player's own things: tabs with sections, of which one is open.
class MarketFormContext : public FormContext<BlackMarketState> {
    VANTREL_OBJECT(MarketFormContext)
    IntProperty TabIndex;
    Child<ContextList<MarketSectionContext>> Sections;
    IntProperty SectionToShow{-1};  // the one that the form was opened for
    BoolProperty IsEmpty;

protected:
    using Tab = std::vector<Categories>;

    MarketFormContext(std::vector<Tab> tabs, MarketView view) : _tabs(std::move(tabs)), _view(view) {}
    MarketFormContext() = default;

    void SetUp() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    /// Where the player has said nothing else.
    virtual Categories DefaultCategory(const UserReadGuard& user) const;
    virtual List<MarketOffer> GetOffers(const UserReadGuard& user, Categories category) const;
    /// Where this form has what others call so.
    virtual Categories PlaceOf(const UserReadGuard& user, Categories category) const;
    /// How many the player has of all that is on a tab.
    int32_t CountOwned(const UserReadGuard& user, int32_t tab) const;
    const std::vector<Tab>& Tabs() const { return _tabs; }
    std::optional<Categories> OpenCategory() const { return _open; }

private:
    void OnTabIndexChange();
    void Toggle(Categories category);
    int32_t TabOf(Categories category) const;
    /// What the player has used up stays where it was: his next tap isn't meant for what would come there.
    void KeepPlaces(Categories category, List<MarketOffer>& offers);

    std::vector<Tab> _tabs;
    MarketView _view{};
    std::optional<Categories> _open;
    /// If there is nothing in that one, the first one opens.
    bool _isOpening = false;
    /// Those that the prices were shown with.
    int32_t _discounts = 0;
    std::optional<int32_t> _kitsLeftToday;
    int32_t _skinsForSale = 0;
    /// Of the open section.
    struct {
        std::optional<Categories> Category;
        List<MarketOffer> Offers;
    } _shown;
};

/// `FormType::BlackMarketForm`
class BlackMarketContext : public MarketFormContext {
    VANTREL_OBJECT(BlackMarketContext)
    BlackMarketContext();

    /// What the player can pay with.
    StringProperty Gold, BlackCrystals;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    List<MarketOffer> GetOffers(const UserReadGuard& user, Categories category) const override;
    Categories PlaceOf(const UserReadGuard& user, Categories category) const override;

private:
    void ShowPurse(const UserReadGuard& user);
};

/// `FormType::MyItemsForm`: what works on the player, and what he has for later.
class MyItemsContext : public MarketFormContext {
    VANTREL_OBJECT(MyItemsContext)
    MyItemsContext();

    /// What the player has on each tab.
    IntProperty ActiveCount, CombatCount, RewardsCount, ResourcesCount, MiscCount;

    void ToMarket();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Categories PlaceOf(const UserReadGuard& user, Categories category) const override;
    Categories DefaultCategory(const UserReadGuard& user) const override;
};

}
