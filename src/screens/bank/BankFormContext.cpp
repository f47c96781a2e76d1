#include "screens/bank/BankFormContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TriggerManager.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OffersLog.h"
#include "screens/bank/RetentionPackContexts.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BankTabInfoContext, RefreshableContext, FIELD(IsActive), FIELD(ShowHot), FIELD(BadgeText))
VANTREL_TYPE(BankFormContext, FormContextBase,
    FIELD(TabIndex), FIELD(ResetCamera), FIELD(OffersInfo), FIELD(BuffsInfo), FIELD(PackagesInfo), FIELD(TopazesInfo),
    FIELD(BlueLight), FIELD(Offers), FIELD(BankItems), FIELD(Subscriptions))

void BankTabInfoContext::Set(bool isActive, const List<Ref<UserPromotionOffer>>& offers) {
    IsActive.Set(isActive);
    _offers = offers;
    MarkAsDirty();
}

void BankTabInfoContext::Refresh(const UserReadGuard&) {
    if (!_offers) return;
    const int32_t count =
        _offers.Count([](const auto& offer) { return UserPromotionOfferExtensions::ShowCounterIndicator(*offer); });
    BadgeText.Set(count > 0 ? vantrel::ToString(count) : String(""));
    ShowHot.Set(
        _offers.Any([](const auto& offer) { return UserPromotionOfferExtensions::ShowSpecialIndicator(*offer); }));
}

void BankFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-bank-headerTitle");
    _events.Subscribe(AppViewModel::Forms()->OnFormClosed(), {this, &BankFormContext::OnFormClosed});
    _events.Subscribe(AppModel::Payments().OnPurchasesValidated, [this](const UserReadGuard&) { ResetCamera.Set(); });
    _depositsCount = user.Stats().Deposits() ? user.Stats().Deposits().Count() : 0;
    const auto& state = *NotEmptyState();
    Subscriptions->Set(user, state.SourceForm, state.SubscriptionType);
}

void BankFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Payments().OnProductsChange);
    Subscriber.Enable(AppModel::Payments().OnPurchasesValidated);
    Subscriber.Enable(user.Bluelight().OnChanged);
    Subscriber.Enable(user.Promotions().OnChanged);
}

static bool IsUnlocked(const UserReadGuard& user, BankTabType type) {
    return type != BankTabType::Topazes ||
           user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGeneralHeadquarters);
}

static List<Ref<UserPromotionOffer>> GetOffers(const UserReadGuard& user, BankTabType type) {
    return IsUnlocked(user, type) && !Features()->PromotionOffers->HideOffers
               ? OfferPacksHelper::GetFilteredPromotions(user, static_cast<int32_t>(type))
               : List<Ref<UserPromotionOffer>>::New();
}

static List<Ref<IapProduct>> GetProducts(const UserReadGuard& user, BankTabType type) {
    if (!IsUnlocked(user, type)) return List<Ref<IapProduct>>::New();
    if (type == BankTabType::Packages) return BankItem::GetProducts(user, VirtualCurrencyType::GoldMoney);
    if (type == BankTabType::Topazes) return BankItem::GetProducts(user, VirtualCurrencyType::Topazes);
    return List<Ref<IapProduct>>::New();
}

bool BankFormContext::SellsAnything(const UserReadGuard& user, BankTabType type) {
    return GetOffers(user, type).Count() + GetProducts(user, type).Count() > 0;
}

void BankFormContext::Refresh(const UserReadGuard& user) {
    // `SourceForm` is set only if another screen, such as the hospital, has advertised a subscription and the player
    // has tapped the advertisement. So open the tab with the subscriptions. The default of `SourceForm` is `BankForm`.
    const bool isForSubscription = NotEmptyState()->SourceForm != FormType::BankForm;
    TabNavigation->SetDefault(isForSubscription ? BankTabType::Subscriptions : BankTabType::SpecialOffers);
    if (const auto& targetOffer = NotEmptyState()->TargetOffer.Get(user)) {
        _targetOfferId = targetOffer->OfferId;
        TabNavigation->SetCurrentIndex(UserPromotionOfferExtensions::GetTabIndex(*targetOffer));
    }
    TabIndex.Set(TabNavigation->CurrentIndex());

    if (!Features()->PromotionOffers->HideOffers)
        BlueLight->Set(user, BlueLightItemContext::GetActive(user, /*showBankButton=*/false,
                                                             {this, &BankFormContext::MarkAsDirty}));
    const struct {
        BankTabType Type;
        BankTabInfoContext& Info;
    } tabs[] = {{BankTabType::SpecialOffers, *OffersInfo},
                {BankTabType::Buffs, *BuffsInfo},
                {BankTabType::Packages, *PackagesInfo},
                {BankTabType::Topazes, *TopazesInfo}};
    auto shownOffers = List<Ref<UserPromotionOffer>>::New();
    auto shownProducts = List<Ref<IapProduct>>::New();
    std::optional<int32_t> firstActiveTab;
    bool isTabActive = TabIndex == BankTabType::Subscriptions;
    for (const auto& [type, info] : tabs) {
        const auto index = static_cast<int32_t>(type);
        const auto offers = UserPromotionOfferExtensions::GetOrdered(GetOffers(user, type));
        const auto tabProducts = GetProducts(user, type);
        const bool isActive = offers.Count() + tabProducts.Count() > 0;
        info.Set(isActive, offers);
        if (isActive && !firstActiveTab) firstActiveTab = index;
        if (index != TabIndex) continue;
        isTabActive = isActive;
        shownOffers = offers;
        shownProducts = tabProducts;
    }
    Offers->Set(user, MakeOffers(user, shownOffers));
    const auto currency =
        TabIndex == BankTabType::Topazes ? VirtualCurrencyType::Topazes : VirtualCurrencyType::GoldMoney;
    BankItems->Fill<BankItem>(shownProducts,
                              [&](auto& item, const auto& product) { item.Set(user, product, currency); });
    if (!isTabActive && firstActiveTab) TabIndex.Set(*firstActiveTab);
}

/// Returns true if the player has bought a pack with daily rewards and has already taken today's reward.
static bool HasTakenTodaysReward(const UserPromotionOffer& offer) {
    if (offer.TypeId != PromotionOfferTypeId::RetentionPack || offer.StateId != PromotionOfferStateId::Bought)
        return false;
    const auto dates = offer.RetentionData ? offer.RetentionData->PrizeReceivedDates : nullptr;
    return !dates.IsNullOrEmpty() && dates.Last().Date() >= AppModel::ServerTime().UtcNow().Date();
}

/// First comes the offer for which the shop was opened (`_targetOfferId`), then packs with a reward that the player can
/// take now, then offers to buy. Packs whose reward was already taken today come last.
List<Ref<OfferData>> BankFormContext::MakeOffers(const UserReadGuard& user,
                                                 const List<Ref<UserPromotionOffer>>& offers) {
    static constexpr int32_t ColorsCount = 6;
    enum Place { Target, WithReward, ToBuy, DoneForToday };
    const auto getPlace = [&](const UserPromotionOffer& offer) {
        if (offer.OfferId == _targetOfferId) return Target;
        if (HasTakenTodaysReward(offer)) return DoneForToday;
        // A bought retention pack gives one reward a day. HasTakenTodaysReward() has returned false, so today's reward
        // is still there.
        const bool hasReward =
            offer.TypeId == PromotionOfferTypeId::RetentionPack && offer.StateId == PromotionOfferStateId::Bought;
        return hasReward ? WithReward : ToBuy;
    };
    auto result = List<Ref<OfferData>>::New();
    for (const auto& offer : offers) {
        const auto data = New<OfferData>(user, offer);
        data->CanBeMarkedAsRead = CurrentState->OffersCanBeMarkedAsRead;
        data->ColorIndex = result.Count() % ColorsCount;  // uses the colours in turn
        data->TabId = TabIndex;
        // The client reports to the server where the player has seen the offer. The reported position is the one in
        // `offers`, not the one on the screen.
        data->Position = result.Count() + 1;
        data->OnExpired = {this, &BankFormContext::MarkAsDirty};
        result.Add(data);
    }
    return result.OrderBy([&](const auto& data) { return getPlace(*data->Offer.Get(user)); });
}

void BankFormContext::OnTabIndexChange() {
    if (TabNavigation->CurrentIndex() == TabIndex) return;
    TabNavigation->SetCurrentIndex(TabIndex.Value());
    NotEmptyState()->TargetOffer.Reset();
    ResetCamera.Set();
    MarkAsDirty();
}

void BankFormContext::Close() {
    if (CurrentState && CurrentState->CloseReplaceAction) return CurrentState->CloseReplaceAction();
    FormContextBase::Close();
}

/// Called when any screen closes. If this was the shop and the player has bought nothing, tells the server, which may
/// then send a better offer.
void BankFormContext::OnFormClosed(FormType type) {
    if (type != FormType::BankForm) return;
    Service<OffersLog>()->Clear();  // the next visit reports again which offers the player sees
    if (!AppModel::IsActive()) return;
    const auto countDeposits = [] {  // deposits are purchases for real money
        const auto user = AppModel::ReadUser();
        const auto& deposits = user.Stats().Deposits();
        return deposits ? deposits.Count() : 0;
    };
    const int32_t depositsCount = countDeposits();
    const bool hasBoughtNothing = _depositsCount == depositsCount;
    _depositsCount = depositsCount;
    if (hasBoughtNothing && PromotionOfferManager::Enabled()) AppModel::Promotions().Triggers->NoPurchaseBankVisit();
}

}
