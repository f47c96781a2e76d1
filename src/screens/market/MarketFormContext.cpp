#include "screens/market/MarketFormContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/HospitalWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/SectorWrapper.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/purchase/ItemChecks.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

#define VANTREL_MARKET_FORM FIELD(TabIndex), FIELD(Sections), FIELD(SectionToShow), FIELD(IsEmpty)
VANTREL_TYPE(MarketOfferContext, Context,
    FIELD(ItemContext), FIELD(Name), FIELD(Description), FIELD(ItemPrice), FIELD(OldPrice), FIELD(Missed),
    FIELD(Amount), FIELD(TimeLeft), FIELD(CanBuy), FIELD(CanBuyAndUse), FIELD(CanUse), FIELD(KeepsUse), FIELD(UseText),
    FIELD(HasQuantity), FIELD(Slider), METHOD(OnBuy), METHOD(OnBuyAndUse), METHOD(OnUse))
VANTREL_TYPE(MarketSectionContext, Context,
    FIELD(Title), FIELD(Icon), FIELD(Limit), FIELD(Count), FIELD(IsOpen), FIELD(Items), METHOD(OnClick))
VANTREL_TYPE(MarketFormContext, FormContextBase, VANTREL_MARKET_FORM)
VANTREL_TYPE(BlackMarketContext, MarketFormContext, FIELD(Gold), FIELD(BlackCrystals))
VANTREL_TYPE(MyItemsContext, MarketFormContext,
    FIELD(ActiveCount), FIELD(CombatCount), FIELD(RewardsCount), FIELD(ResourcesCount), FIELD(MiscCount),
    METHOD(ToMarket))

String MarketOfferContext::KeyOf(const MarketOffer& offer) {
    return Format("{0} {1} {2}", offer.Icon->TrophyType, offer.Icon->TypeId, offer.Name);
}

/// Shows an offer with its price, its remaining time and the buttons to buy or use the item. If the row already showed
/// the same offer, keeps the quantity that the player has selected.
void MarketOfferContext::Set(const UserReadGuard& user, const MarketOffer& offer) {
    // After the player has bought or used items, reset the selected quantity, so that another tap doesn't buy or use as
    // many by mistake. `Purchases` also changes when the player buys something in another row. So only look at it after
    // a tap on this row's button for buying.
    const bool hasBought = _awaitsPurchase && offer.Purchases != _offer.Purchases;
    if (hasBought) _awaitsPurchase = false;
    if (offer.Amount != _offer.Amount || hasBought) Slider->Reset();
    if (offer.Name != _offer.Name) _wasUseTapped = false;
    _offer = offer;
    ItemContext->Set(offer.Icon);
    Name.Set(offer.Name);
    Description.Set(offer.Description);
    Missed->Set(offer.Missed);
    Amount.Set(offer.Amount);
    CanBuy.Set(static_cast<bool>(offer.Buy));
    CanBuyAndUse.Set(static_cast<bool>(offer.BuyAndUse));
    CanUse.Set(static_cast<bool>(offer.Use));
    // After the last item was used, the button stays visible, so that no other button moves under the player's finger.
    KeepsUse.Set(CanUse || _wasUseTapped);
    UseText.Set(String::IsNullOrEmpty(offer.UseText) ? Localized("forms-blackMarket-items-buttonUse") : offer.UseText);
    HasQuantity.Set(offer.MaxQuantity > offer.MinQuantity);
    Slider->SetRange(offer.MinQuantity, offer.MaxQuantity);
    ShowPrice(Slider->Value());
    ShowTimeLeft(user.Normalization().Time());
}

/// Shows the price of `count` pieces. If there is a discount, also shows the price without it.
void MarketOfferContext::ShowPrice(int32_t count) {
    const auto quantity = std::max(count, _offer.MinQuantity);
    if (_offer.PriceOf)
        ItemPrice->SetPrice(_offer.PriceOf(quantity));
    else
        ItemPrice->SetPrice(_offer.Price ? _offer.Price * quantity : nullptr);
    if (!_offer.OldPrice) {
        OldPrice.Set("");
        return;
    }
    const double oldAmount = (_offer.OldPrice * quantity)->RoundAll()->GetAny();  // a price has only one resource
    OldPrice.Set(FormatHelper::FormatNumber(oldAmount));
}

bool MarketOfferContext::ShowTimeLeft(DateTime now) {
    const auto left = _offer.Until ? *_offer.Until - now : TimeSpan();
    if (left <= TimeSpan()) return TimeLeft.Set("");
    TimeLeft.SetLocalizedValue(_offer.UntilText, FormatHelper::GetDateTimeString(left, DateFormatModes::ThreeValues));
    return false;
}

bool MarketOfferContext::ShowTimesLeft(const UserReadGuard& user, ContextList<MarketOfferContext>& rows) {
    bool hasEnded = false;
    for (int32_t i = 0; i < rows.Count(); ++i) hasEnded |= rows[i]->ShowTimeLeft(user.Normalization().Time());
    return hasEnded;
}

void MarketOfferContext::OnUse() {
    _wasUseTapped = true;
    Do(_offer.Use);
}

void MarketOfferContext::Do(const Action<int32_t>& action) {
    const auto run = action;
    run.SafeInvoke(HasQuantity ? std::max(Slider->Value(), _offer.MinQuantity) : _offer.MinQuantity);
}

void MarketFormContext::SetUp() { TabIndex.OnChange.Subscribe({this, &MarketFormContext::OnTabIndexChange}); }

/// Refreshes the screen when the offers, their prices or the number of the player's items may have changed.
void MarketFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Sector().OnSkinChanged);
    Subscriber.Enable(user.ClanPurchase().OnChanged);
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    Subscriber.Enable(user.Contacts().OnChanged);
    Subscriber.Enable(user.KnownUsers().OnFavoriteUsersChanged);
    Subscriber.Enable(user.Construction().CaravanCapacityPercentBoostChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Tactics().OnChanged);
    for (const auto type : {WorkerTypes::BuildWorker, WorkerTypes::ResearchWorker, WorkerTypes::DestroyWorker})
        Subscriber.Enable(ConstructionWorkerHelper::WorkersOf(user, type).OnChanged);
    Subscriber.EnableOnNormalized(user);
}

int32_t MarketFormContext::TabOf(Categories category) const {
    const auto tab = std::find_if(_tabs.begin(), _tabs.end(), [category](const Tab& each) {
        return std::find(each.begin(), each.end(), category) != each.end();
    });
    return tab == _tabs.end() ? 0 : static_cast<int32_t>(tab - _tabs.begin());
}

void MarketFormContext::OnTabIndexChange() {
    if (_openCategory && TabOf(*_openCategory) == TabIndex) return;
    _isOpening = true;
    MarkAsDirty();
}

void MarketFormContext::Toggle(Categories category) {
    _openCategory = _openCategory == category ? std::nullopt : std::optional(category);
    if (_openCategory && CurrentState) CurrentState->CategoryToOpen = category;
    MarkAsDirty();
}

Categories MarketFormContext::DefaultCategory(const UserReadGuard&) const { return _tabs[0][0]; }
List<MarketOffer> MarketFormContext::GetOffers(const UserReadGuard& user, Categories category) const {
    return MarketOffers::Get(user, category, _view);
}

Categories MarketFormContext::GetShownCategory(const UserReadGuard&, Categories category) const {
    using enum Categories;
    switch (category) {
    case MiscItems:
    case SpecialItems:
    case SectorItems: return VipItems;
    case GemChestsDiscount: return GemChests;
    case UnitsBoost: return UnitTravelBoost;
    case CombatBoosts: return ArmyPowerBoosts;
    case AttackingTroops:
    case DefensiveTroops: return InfantryTroops;
    case SpecialTroops: return TechnicTroops;
    default: return category;
    }
}

int32_t MarketFormContext::CountOwned(const UserReadGuard& user, int32_t tab) const {
    int32_t count = 0;
    for (const auto category : _tabs[tab]) count += BlackMarketItemsProvider::ItemsCountByCategories(user, category);
    return count;
}

/// Adds the rows of used-up items to `offers` again, with the amount 0 and without a button. They disappear when the
/// player opens another category.
void MarketFormContext::KeepPlaces(Categories category, List<MarketOffer>& offers) {
    // In these categories, rows may disappear, because each row is for something unique, such as a single chest or an
    // active effect.
    static constexpr Categories Changing[] = {Categories::ActiveItems, Categories::Skins, Categories::GachaChests,
                                              Categories::MissionChest};
    const bool isChanging = std::ranges::find(Changing, category) != std::end(Changing);
    const bool keepsRows = _view == MarketView::OwnItemsOnly && !isChanging && _shown.Category == category;
    const int32_t oldRows = keepsRows ? _shown.Offers.Count() : 0;
    for (int32_t i = 0; i < oldRows; ++i) {
        auto offer = _shown.Offers[i];
        const auto key = MarketOfferContext::KeyOf(offer);
        if (offers.Any([&](const MarketOffer& each) { return MarketOfferContext::KeyOf(each) == key; })) continue;
        offer.Amount = 0;
        offer.MaxQuantity = offer.MinQuantity;
        offer.Until = {};
        offer.Use = nullptr;
        offers.Insert(std::min(i, offers.Count()), offer);
    }
    _shown = {category, offers};  // for the next refresh
}

/// Lists the categories of the open tab, and the offers of the open category.
void MarketFormContext::Refresh(const UserReadGuard& user) {
    _runningDiscounts = user.GlobalEvents().StaticDiscounts->CountRunning();
    _kitsLeftToday = ItemChecks::GetKitsLeftToday(user);
    _skinsForSale = MarketOffers::CountSkinsForSale(user);
    if (!CurrentState) CurrentState = New<BlackMarketState>(DefaultCategory(user));
    const bool shouldOpenCategory = std::exchange(CurrentState->IsToOpen, false);
    if (shouldOpenCategory) {
        _isOpening = true;
        _openCategory = GetShownCategory(user, CurrentState->CategoryToOpen);
        TabIndex.Set(TabOf(*_openCategory));
    }
    struct Section {
        Categories Category;
        List<MarketOffer> Offers;
    };
    std::vector<Section> sections;
    for (const auto category : _tabs[TabIndex.Value()])
        if (auto offers = GetOffers(user, category); offers.Count() > 0)
            sections.push_back({category, std::move(offers)});
    const auto isOpen = [this](const Section& section) { return section.Category == _openCategory; };
    const bool isOpening = std::exchange(_isOpening, false);
    if (isOpening && std::none_of(sections.begin(), sections.end(), isOpen))
        _openCategory = sections.empty() ? std::nullopt : std::optional(sections[0].Category);
    const auto open = std::ranges::find_if(sections, isOpen);
    if (open == sections.end())
        _shown = {};
    else
        KeepPlaces(open->Category, open->Offers);
    IsEmpty.Set(sections.empty());
    Sections->Fill<MarketSectionContext>(sections, [&](MarketSectionContext& row, const Section& section) {
        row.Title.SetLocalizedValue(Format("forms-blackMarket-category-{0}", section.Category));
        row.Icon->Set(section.Offers[0].Icon);
        row.Category = section.Category;
        row.Limit.Set(_view == MarketView::BuyableItems ? MarketOffers::GetLimit(user, section.Category) : String(""));
        row.Count.Set(static_cast<int32_t>(section.Offers.Sum(&MarketOffer::Amount)));
        row.IsOpen.Set(isOpen(section));
        row.OnToggle = [self = Weak<MarketFormContext>(this), category = section.Category] {
            if (const auto form = self.Lock()) form->Toggle(category);
        };
        row.Items->Set(user, row.IsOpen ? section.Offers : List<MarketOffer>::New());
    });
    if (isOpening) SectionToShow.Set(static_cast<int32_t>(std::ranges::find_if(sections, isOpen) - sections.begin()));
}

/// Updates the remaining times of the offers, and the texts that say how much the player can still buy today. Refreshes
/// the whole screen if the prices or the offers may have changed, for example because a discount has begun or an offer
/// has ended.
void MarketFormContext::RefreshOnNormalized(const UserReadGuard& user) {
    const bool haveOffersChanged = user.GlobalEvents().StaticDiscounts->CountRunning() != _runningDiscounts ||
                                   ItemChecks::GetKitsLeftToday(user) != _kitsLeftToday ||
                                   MarketOffers::CountSkinsForSale(user) != _skinsForSale;
    if (haveOffersChanged) return MarkAsDirty();
    for (int32_t i = 0; i < Sections->Count(); ++i) {
        const auto section = (*Sections)[i];
        if (_view == MarketView::BuyableItems) section->Limit.Set(MarketOffers::GetLimit(user, section->Category));
        if (MarketOfferContext::ShowTimesLeft(user, *section->Items)) return MarkAsDirty();
    }
}

using enum Categories;

BlackMarketContext::BlackMarketContext()
    : MarketFormContext(
          {{VipActivators,
            Categories::VipPoints,
            UnitTravelBoost,
            BoostsSendingTroops,
            FutureBoosts,
            TroopsHiringBoosts,
            EmitterBoosts,
            Skins,
            Teleports,
            ArmyPowerBoosts,
            SectorDefence,
            FakeArmy,
            TrainingBoosts,
            UnitsAutoHideItem,
            UpgradePointsRedistributor,
            VipItems,
            ExpBoosts,
            SectorShield,
            BunkerTroopsCapacity,
            CooperativeAttackItems,
            NewLocationsItem,
            ResetDailyItem,
            UnitsExpBoost,
            GemChests,
            GemRemovals,
            CancelUnit,
            AdditionalExternalSlots,
            AutoCompliteSpecialQuests,
            TemporaryImprovements},
           {StrategyTroops, InfantryTroops, TechnicTroops, Hospital},
           {ProtoCrystals},
           {MoneyKits, UraniumKits, TitaniteKits, FuturePlasmaKits, ResourceAcceleration, ConsumptionBoosts,
            MiningBoosts, ScrewsBoost, UpgradeItems, ConstructionBlocks, ConstructionItems, UnitsLevelUpPoints},
           {Generals, InventoryKeys, Artefacts}},
          MarketView::BuyableItems) {}

void BlackMarketContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-blackMarket-title");
    // Opening the market completes a quest that asks the player to visit it. Exception: the market was opened with the
    // category `Hospital`, where the player heals troops.
    constexpr int32_t NoParameter = 0;
    if (!CurrentState || CurrentState->CategoryToOpen != Hospital)
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenBlackMarket, NoParameter);
}

/// Returns the category in which the market sells the items of `category`. If this category is empty now, returns a
/// category with related items.
Categories BlackMarketContext::GetShownCategory(const UserReadGuard& user, Categories category) const {
    const auto isEmpty = [&](Categories each) { return GetOffers(user, each).Count() == 0; };
    // `Artefacts` are chests with equipment. If none are for sale, show the keys that open such chests.
    if (category == Artefacts && isEmpty(Artefacts)) return InventoryKeys;
    // `FutureBoosts` shorten constructions and research in the city of the future. If none are for sale, show the items
    // that shorten them in the normal base.
    if (category == FutureBoosts && isEmpty(FutureBoosts)) return BoostsSendingTroops;
    // Two categories have different ids in the market and on the screen with the player's own items. If the caller
    // passes that screen's id, return the market's id.
    if (category == AdditionalRaidLocations) return NewLocationsItem;
    if (category == Boosts) return BoostsSendingTroops;
    return MarketFormContext::GetShownCategory(user, category);
}

/// Returns the key of the text that explains the open category. If no category is open, or if it has no text of its
/// own, returns the general text about the market.
static const char* HelpOf(std::optional<Categories> category) {
    constexpr const char* GeneralText = "controls-wizardPopup-blackMarketInfo";
    if (!category) return GeneralText;
    switch (*category) {
    case StrategyTroops: return "forms-blackMarket-troops-strategicTabDescription";
    case InfantryTroops: return "forms-blackMarket-troops-infantryTabDescription";
    case TechnicTroops: return "forms-blackMarket-troops-technicTabDescription";
    case Hospital: return "forms-blackMarket-tabDescription-healer";
    case ProtoCrystals: return "forms-blackMarket-protoCrystals-help";
    case MoneyKits:
    case UraniumKits:
    case TitaniteKits:
    case FuturePlasmaKits: return "forms-blackMarket-tabDescription-resources-resources";
    case ResourceAcceleration:
    case ConsumptionBoosts:
    case MiningBoosts:
    case ScrewsBoost: return "forms-blackMarket-tabDescription-resources-boosts";
    case UpgradeItems:
    case ConstructionBlocks:
    case ConstructionItems:
    case UnitsLevelUpPoints: return "forms-blackMarket-tabDescription-resources-misc";
    default: return GeneralText;
    }
}

void BlackMarketContext::Refresh(const UserReadGuard& user) {
    MarketFormContext::Refresh(user);
    HelpText.SetLocalizedValue(HelpOf(OpenCategory()));
    ShowPurse(user);
}

void BlackMarketContext::RefreshOnNormalized(const UserReadGuard& user) {
    MarketFormContext::RefreshOnNormalized(user);
    ShowPurse(user);
}

void BlackMarketContext::ShowPurse(const UserReadGuard& user) {
    const auto& has = *user.Resources().Raw();
    Gold.Set(FormatHelper::Amount(std::floor(has.GoldMoney)));
    BlackCrystals.Set(FormatHelper::Amount(std::floor(has.BlackCrystals)));
}

/// Returns the offers of a category. The market has a separate tab for everything that costs black crystals, with the
/// single category `ProtoCrystals`. So the other categories leave these offers out.
List<MarketOffer> BlackMarketContext::GetOffers(const UserReadGuard& user, Categories category) const {
    // Some items in these categories are sold for gold and others for black crystals.
    static constexpr Categories WithBothCurrencies[] = {ResetDailyItem,       ArmyPowerBoosts, SectorShield,
                                                        UnitsAutoHideItem,    FakeArmy,        SectorDefence,
                                                        BunkerTroopsCapacity, ScrewsBoost};
    if (category == ProtoCrystals) {
        auto offers = MarketOffers::GetImprovements(user);
        for (const auto each : WithBothCurrencies)
            offers.AddRange(MarketOffers::Get(user, each, MarketView::BuyableItems, ResourceTypeId::BlackCrystals));
        return offers;
    }
    const bool hasBothCurrencies =
        std::ranges::find(WithBothCurrencies, category) != std::end(WithBothCurrencies);
    auto offers = MarketOffers::Get(user, category, MarketView::BuyableItems,
                                    hasBothCurrencies ? std::optional(ResourceTypeId::GoldMoney) : std::nullopt);
    if (category == InventoryKeys) offers.Reverse();  // the best ones first
    return offers;
}

MyItemsContext::MyItemsContext()
    : MarketFormContext(
          {{ActiveItems},
           {ArmyPowerBoosts, SectorShield, SectorDefence, FakeArmy, TrainingBoosts, UnitsAutoHideItem, UnitTravelBoost,
            CancelUnit, ExpBoosts, UnitsExpBoost, CooperativeAttackItems, BunkerTroopsCapacity,
            UpgradePointsRedistributor, TroopsHiringBoosts, Generals, Skins},
           {MissionChest, GachaChests, GemChests, BlueLightItem, InventoryKeys},
           {MoneyKits, UraniumKits, TitaniteKits, ResourceItems, FuturePlasmaKits, CrystalPack, BlackCrystalPack,
            ConstructionItems, ScrewKits, DustItems, ResourceAcceleration, ConsumptionBoosts, MiningBoosts, ScrewsBoost,
            UnitsLevelUpPoints},
           {VipActivators, Categories::VipPoints, Boosts, FutureBoosts, EmitterBoosts, Teleports, VipItems,
            AdditionalRaidLocations, ResetDailyItem, TemporaryImprovements, GemRemovals, UpgradeItems,
            ConstructionBlocks, ExternalSlotActivators, AdditionalExternalSlots, AutoCompliteSpecialQuests}},
          MarketView::OwnItemsOnly) {}

void MyItemsContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-myItems-title"); }

void MyItemsContext::Refresh(const UserReadGuard& user) {
    MarketFormContext::Refresh(user);
    ActiveCount.Set(MarketOffers::CountActive(user));
    int32_t tab = 0;
    for (auto* count : {&CombatCount, &RewardsCount, &ResourcesCount, &MiscCount}) count->Set(CountOwned(user, ++tab));
}

void MyItemsContext::ToMarket() { AppViewModel::Forms()->Open(FormType::BlackMarketForm); }

/// Returns true if this category of the player's items contains one of `items`, or an item with the same effect.
/// `items` contains the number of each item by its id.
static bool HasAnyOf(const UserReadGuard& user, Categories category, const Dictionary<int32_t, int32_t>& items) {
    return BlackMarketItemsProvider::GetItems(user, category, MarketView::OwnItemsOnly).Any([&](const auto& stock) {
        return items.Keys().Any([&](int32_t id) {
            const auto item = StaticData::Current()->BlackMarketData->GetType(id);
            return item && BlackMarketItemsProvider::DoTheSame(*stock.Item, *item);
        });
    });
}

/// Returns the category that contains some of `newItems`. If there is none, or if `newItems` is null, returns the first
/// category that isn't empty. Returns null if the player has no items.
static std::optional<Categories> FindFilledCategory(const UserReadGuard& user,
                                                    const std::vector<std::vector<Categories>>& tabs,
                                                    const Dictionary<int32_t, int32_t>& newItems) {
    std::optional<Categories> firstFilled;
    constexpr size_t FirstTabWithItems = 1;  // the tab before it contains active effects
    for (size_t tab = FirstTabWithItems; tab < tabs.size(); ++tab)
        for (const auto category : tabs[tab]) {
            if (BlackMarketItemsProvider::ItemsCountByCategories(user, category) == 0) continue;
            if (!newItems || HasAnyOf(user, category, newItems)) return category;
            if (!firstFilled) firstFilled = category;
        }
    return firstFilled;
}

/// Returns the category to expand when another screen asks for `category`. After a reward, the other screen doesn't
/// know the category of the new items, and passes `MiscItems`. Then returns the category that contains
/// `CurrentState->NewItems`.
Categories MyItemsContext::GetShownCategory(const UserReadGuard& user, Categories category) const {
    if (category == MiscItems)
        if (const auto filled = FindFilledCategory(user, Tabs(), CurrentState->NewItems)) return *filled;
    // Two categories have different ids in the market and on this screen. If the caller passes the market's id, return
    // the id of this screen.
    if (category == NewLocationsItem) return AdditionalRaidLocations;
    if (category == BoostsSendingTroops) return Boosts;
    return MarketFormContext::GetShownCategory(user, category);
}

Categories MyItemsContext::DefaultCategory(const UserReadGuard& user) const {
    return MarketOffers::CountActive(user) > 0 ? ActiveItems : MiscItems;
}

}
