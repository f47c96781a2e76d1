#include "screens/bank/RetentionPackContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/payments/StartPayCmd.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/bank/OffersLog.h"
#include "screens/bank/StorePurchase.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(RetentionPackOfferContext, PromotionPackContext,
    FIELD(IsFree), FIELD(IsBought), FIELD(CanClaim), FIELD(CurrentDayNumber), FIELD(TotalDaysNumber), FIELD(RewardTime),
    METHOD(OnClaimReward), METHOD(OnGetFreePack))
VANTREL_TYPE(RetentionPackDayContext, RefreshableContext,
    FIELD(Day), FIELD(StateIndex), FIELD(IsCurrentDay), FIELD(RewardAvailabilityTimer), FIELD(Items), METHOD(OnClick))
VANTREL_TYPE(RetentionPackContext, FormContextBase,
    FIELD(Days), FIELD(CurrentDayIndex), FIELD(ShowPreviousDay), FIELD(ShowNextDay), FIELD(IsFree), FIELD(IsBought),
    FIELD(CanClaim), FIELD(Header), FIELD(TotalItemsWorth), FIELD(DiscountPercents), FIELD(Price), FIELD(PriceNote),
    FIELD(OldPrice), FIELD(Timer), FIELD(ShowsTime), METHOD(OnNextDayClick), METHOD(OnPrevDayClick),
    METHOD(OnClaimReward), METHOD(OnGetPack), METHOD(OnGetFreePack))
VANTREL_TYPE(FreeRetentionPackContext, FormContextBase, FIELD(Offer))

String RetentionPacks::GetWaitingTime(const UserReadGuard& user, const UserPromotionOffer& offer, int32_t day) {
    const auto time = user.Promotions().GetPrizeAvailabilityTime(offer.RetentionData, day);
    return FormatHelper::TimeLeft(time.value_or(TimeSpan()), DateFormatModes::Full);
}

bool RetentionPacks::CanClaim(const UserReadGuard& user, const UserRef<UserPromotionOffer>& offer) {
    return !offer.IsNull() && UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer.Get(user));
}

/// Returns a command that takes today's reward from a retention pack, or null if no reward is available. The player
/// buys or receives such a pack once, and can then take one reward on each of several days.
static Ref<TakeRetentionPackPrizeCmd> MakeClaimCmd(const UserRef<UserPromotionOffer>& offer) {
    const auto user = AppModel::ReadUser();
    return RetentionPacks::CanClaim(user, offer) ? New<TakeRetentionPackPrizeCmd>(offer.Get(user)->OfferId) : nullptr;
}

static int32_t CountTakenRewards(const UserPromotionOffer& offer) {
    return OfferPacksHelper::GetRetentionPackPrizeDay(offer);
}

/// Closes all screens after the player has taken a reward, because the next reward is available only tomorrow. After
/// the first reward of a new pack, the screen stays open, so that the player can look at the other days.
static void CloseAfterPrize(const UserRef<UserPromotionOffer>& offer) {
    if (CountTakenRewards(*offer.Get(AppModel::ReadUser())) <= 1) return;
    AppViewModel::Forms()->Leave();
}

/// Calls `take`, which collects the next reward of the pack. If a part of the reward doesn't fit into the player's
/// stores, asks first whether the player accepts the loss. After a "No", the reward stays in the pack.
static void TakeIfThereIsRoom(const UserRef<UserPromotionOffer>& offer, const Action<>& take) {
    if (offer.IsNull()) return;
    const auto prize = UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer.Get(AppModel::ReadUser()));
    ResourcesCapacityHelper::TakeReward(prize, take);
}

/// Shows a message before it takes the reward.
void RetentionPacks::ClaimAndLeave(const UserRef<UserPromotionOffer>& offer, Action<> leave) {
    if (!CanClaim(AppModel::ReadUser(), offer)) return leave();
    AppViewModel::Dialogs()->OpenMessageBox(Localized("popup-retentionPackage-autoClaimReward"), [offer, leave] {
        leave();
        TakeIfThereIsRoom(offer, [offer] {
            if (const auto claim = MakeClaimCmd(offer)) claim->Execute();
        });
    });
}

/// If the player's stores have no room for a reward, it stays in the pack.
void RetentionPacks::TakeFirst(const UserReadGuard& user) {
    for (const auto& offer : user.Promotions().GetRetentionPromotions()) {
        if (CountTakenRewards(*offer) > 0) continue;
        const auto prize = UserPromotionWrapper::GetRetentionPackCurrentDayPrize(*offer);
        if (!ResourcesCapacityHelper::HasRoom(user, prize)) continue;
        if (const auto claimCmd = MakeClaimCmd(UserRef(user, offer))) claimCmd->Execute();
    }
}

static Ref<GetFreeOfferCmd> MakeTakeFreeCmd(const UserRef<UserPromotionOffer>& offer) {
    return New<GetFreeOfferCmd>(offer.Get(AppModel::ReadUser())->OfferId);
}

Ref<UnitedPrize> RetentionPackOfferContext::GetPrize(const UserPromotionOffer& offer) const {
    return OfferPacksHelper::MergeUnitedPrizes(offer);
}

bool RetentionPackOfferContext::Hides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>&,
                                      int32_t count) const {
    return OfferPacksHelper::IsExternalSlotActivatorHidden(user, type, count) ||
           OfferPacksHelper::IsWorkerHidden(user, type) || OfferPacksHelper::IsSubscriptionBonus(type);
}

/// Shows a retention pack in the shop. Such a pack contains one reward for each of several days. After the purchase,
/// the pack stays in the shop, because the player takes the rewards there. It can't be bought again, so the price and
/// the number of possible purchases are hidden.
void RetentionPackOfferContext::Refresh(const UserReadGuard& user) {
    PromotionPackContext::Refresh(user);
    if (!HasOffer()) return;
    const auto& offer = *Offer().Get(user);
    const int32_t takenCount = CountTakenRewards(offer);
    IsBought.Set(offer.StateId == PromotionOfferStateId::Bought);
    IsFree.Set(!offer.PriceId && !IsBought);
    CanShowDetail.Set(true);  // the details show all days
    CurrentDayNumber.Set(takenCount + 1);
    TotalDaysNumber.Set(offer.Prizes ? offer.Prizes.Count() : 0);
    if (IsBought) {
        Price.Set("");
        BlueLightPoints.Set("");
    }
    if (IsBought || IsFree) PurchasesLeftCount.Set(0);
}

void RetentionPackOfferContext::OnClaimReward() {
    TakeIfThereIsRoom(Offer(), [self = Ref(this), offer = Offer()] {
        if (const auto claim = MakeClaimCmd(offer)) self->Do(claim, [offer] { CloseAfterPrize(offer); });
    });
}

/// Updates whether the player can take the next daily reward, or how long the player must still wait for it.
void RetentionPackOfferContext::RefreshOnNormalized(const UserReadGuard& user) {
    PromotionPackContext::RefreshOnNormalized(user);
    if (!HasOffer()) return;
    const auto& offer = *Offer().Get(user);
    CanClaim.Set(RetentionPacks::CanClaim(user, Offer()));
    const bool isWaiting = offer.StateId == PromotionOfferStateId::Bought && !CanClaim;
    RewardTime.Set(isWaiting
                       ? RetentionPacks::GetWaitingTime(user, offer, CountTakenRewards(offer))
                       : String(""));
}

void RetentionPackOfferContext::OnGetFreePack() {
    Log(PromotionOfferStateId::ClickedBuy, ExposureLocation::Bank);
    if (HasOffer()) Do(MakeTakeFreeCmd(Offer()), {this, &RetentionPackOfferContext::OnBought});
}

void RetentionPackOfferContext::OnBought() {
    RetentionPacks::TakeFirst(AppModel::ReadUser());
    ShowDays();
}

void RetentionPackOfferContext::ShowDays() const {
    AppViewModel::Forms()->Open(New<RetentionPackState>(Offer(), std::nullopt, ColorIndex));
}

void RetentionPackOfferContext::OnShowMore() {
    Log(PromotionOfferStateId::IsRead, ExposureLocation::Bank, /*clickedMore=*/true);
    ShowDays();
}

void RetentionPackDayContext::Set(const State& state) {
    _state = state;
    MarkAsDirty();
}

void RetentionPackDayContext::SetSelected(const UserReadGuard& user, bool isSelected) {
    _isSelected = isSelected;
    RefreshOnNormalized(user);
}

/// Shows what the player gets on this day of a pack. Some items let the player have one more outpost, but their number
/// is limited. Leaves out such an item if the player couldn't use it.
void RetentionPackDayContext::Refresh(const UserReadGuard& user) {
    Day.Set(_state.DayIndex + 1);
    const auto isHidden = [&](TrophyTypes type, const Ref<const BlackMarketItem>&, int32_t count) {
        return OfferPacksHelper::IsExternalSlotActivatorHidden(user, type, count);
    };
    auto items = List<Ref<TrophyItemData>>::New();
    if (const auto prize =
            UserPromotionWrapper::GetRetentionPackCustomDayUnitedPrize(*_state.Offer.Get(user), _state.DayIndex)) {
        items.AddRange(
            TrophyDataFactory::Get(user, prize->PrimaryPrize, {.Mode = TrophyMode::Primary, .Excludes = isHidden}));
        items.AddRange(TrophyDataFactory::Get(user, prize->SecondaryPrize, {.Excludes = isHidden}));
    }
    Items->Set(items);
    RefreshOnNormalized(user);
}

/// Updates the colour of this day (`StateIndex`) and the waiting time for its reward. The colour shows whether the
/// reward is available or already taken. For all other days, it shows whether the player has selected the day.
void RetentionPackDayContext::RefreshOnNormalized(const UserReadGuard& user) {
    using enum RetentionDayState;
    const auto& offer = *_state.Offer.Get(user);
    const int32_t takenCount = CountTakenRewards(offer);
    const bool isBought = offer.StateId == PromotionOfferStateId::Bought;
    IsCurrentDay.Set(_state.DayIndex == takenCount);
    const bool isAvailable = IsCurrentDay && RetentionPacks::CanClaim(user, _state.Offer);
    auto state = Unavailable;
    if (isAvailable)
        state = Available;
    else if (isBought && _state.DayIndex < takenCount)
        state = Claimed;
    else if (_isSelected)
        state = Selected;
    StateIndex.Set(state);
    RewardAvailabilityTimer.Set(isBought && !isAvailable ? RetentionPacks::GetWaitingTime(user, offer, _state.DayIndex)
                                                         : String(""));
}

void RetentionPackContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(AppModel::Payments().OnProductsChange);
    Subscriber.EnableOnNormalized(user);
}

/// Updates whether the player can take a reward now. The next reward becomes available when a new day begins.
void RetentionPackContext::RefreshOnNormalized(const UserReadGuard& user) {
    CanClaim.Set(RetentionPacks::CanClaim(user, Offer()));
}

/// Returns a text with the total worth of a pack, in gold or topazes: the worth of its items, plus the gold or topazes
/// in its rewards. Returns "" if the worth is unknown.
static String GetWorthText(const UserPromotionOffer& offer) {
    const bool isTopaz = offer.VirtualCurrencyType == VirtualCurrencyType::Topazes;
    // In spite of their names, `TopazesPrice` and `GoldMoneyPrice` contain what the items are worth.
    double worth = static_cast<double>(isTopaz ? offer.TopazesPrice : offer.GoldMoneyPrice);
    for (const auto& prize : offer.Prizes) worth += UserPromotionOfferExtensions::GetWorth(prize, isTopaz);
    if (worth <= 0) return "";
    return Localized(
        isTopaz ? "controls-aggressivePack-totalValueInTopaz" : "controls-aggressivePack-totalValueInSapphires", worth);
}

/// Shows the price with its discount, and how much the rewards of all days are worth.
void RetentionPackContext::ShowPrice(const UserPromotionOffer& offer) {
    _product = UserPromotionOfferExtensions::GetProduct(offer);
    Price.Set(OfferTexts::GetPrice(_product));
    PriceNote.Set(OfferTexts::GetPriceNote(_product));
    OldPrice.Set(OfferTexts::GetOldPrice(_product));
    DiscountPercents.Set(OfferTexts::GetDiscount(_product));
    TotalItemsWorth.Set(GetWorthText(offer));
}

/// Shows a pack with a reward for each of several days: its price and worth, and what each day brings. Selects the day
/// that the caller has asked for, or the day of the next reward. Closes all screens if the player has already taken the
/// last reward.
void RetentionPackContext::Refresh(const UserReadGuard& user) {
    if (Offer().IsNull()) return Days->Clear();
    const auto& offer = *Offer().Get(user);
    if (offer.StateId == PromotionOfferStateId::Closed || !offer.Prizes) return AppViewModel::Forms()->Leave();
    TitleText.SetLocalizedValue(offer.PriceId ? "forms-bank-retentionPack-formTitle"
                                              : "forms-bank-freeRetentionPack-formTitle");
    const auto title = OfferTexts::GetTitle(offer);
    Header.Set(title == TitleText ? String("") : title);  // don't repeat the title of the screen
    ShowPrice(offer);
    IsBought.Set(offer.StateId == PromotionOfferStateId::Bought);
    IsFree.Set(!offer.PriceId && !IsBought);
    RefreshOnNormalized(user);
    // The player can get the pack only until this time. Then go back to the shop if the pack was on sale. A free pack
    // isn't sold in the shop, so close all screens.
    Timer->Set(IsBought ? std::nullopt : offer.ValidTillClient(), DateFormatModes::Full, {},
               [isFree = IsFree.Value()] {
                   if (isFree)
                       AppViewModel::Forms()->Leave();
                   else
                       AppViewModel::Forms()->OpenPrevious();
               });
    const auto& settings = offer.InterfaceSettings();
    ShowsTime.Set(!IsBought && offer.ValidTillClient() && !(settings && settings->IsHiddenDuration));

    auto days = List<RetentionPackDayContext::State>::New();
    for (int32_t day = 0; day < offer.Prizes.Count(); ++day)
        days.Add({Offer(), day, {this, &RetentionPackContext::SelectDay}});
    Days->Set(days);
    const int32_t takenCount = CountTakenRewards(offer);
    CurrentDayIndex.Set(std::min(CurrentState->CurrentDayIndex.value_or(takenCount), days.Count() - 1));
    ShowSelection(user);
}

void RetentionPackContext::OnClaimReward() {
    TakeIfThereIsRoom(Offer(), [self = Ref(this), offer = Offer()] {
        if (const auto claim = MakeClaimCmd(offer)) self->Do(claim, [offer] { CloseAfterPrize(offer); });
    });
}

void RetentionPackContext::OnDayChange() {
    if (CurrentState) CurrentState->CurrentDayIndex = CurrentDayIndex;
    ShowSelection(AppModel::ReadUser());
}

void RetentionPackContext::ShowSelection(const UserReadGuard& user) {
    for (int32_t day = 0; day < Days->Count(); ++day) (*Days)[day]->SetSelected(user, day == CurrentDayIndex);
    ShowPreviousDay.Set(CurrentDayIndex > 0);
    ShowNextDay.Set(CurrentDayIndex < Days->Count() - 1);
}

/// Buys the pack for real money. First reports to the server that the player has tapped the button, even if the player
/// then cancels the payment.
void RetentionPackContext::OnGetPack() {
    if (!_product || IsStoreBusy()) return;
    const auto offer = Offer().Get(AppModel::ReadUser());
    Service<OffersLog>()->Add(offer->OfferId, PromotionOfferStateId::ClickedBuy, ExposureLocation::Bank);
    BuyInStore([&] {
        const auto purchase = New<StartPayCmd>(_product, StartPaymentInfo::FromOffer(*offer));
        return purchase->IfOk({this, &RetentionPackContext::OnBought});
    });
}

void RetentionPackContext::OnGetFreePack() {
    if (!Offer().IsNull()) Do(MakeTakeFreeCmd(Offer()), {this, &RetentionPackContext::OnBought});
}

void RetentionPackContext::OnBought() {
    RetentionPacks::TakeFirst(AppModel::ReadUser());
    CurrentDayIndex.Set(0);
    MarkAsDirty();
}

void RetentionPackContext::Close() {
    RetentionPacks::ClaimAndLeave(Offer(), [] { AppViewModel::Forms()->Close(); });
}

void RetentionPackContext::OnBackClick() {
    // The player has usually come from `FreeRetentionPackForm`, where this free pack was taken. That screen isn't
    // needed any more, so don't return to it.
    if (IsBought && !Offer().Get(AppModel::ReadUser())->PriceId) return AppViewModel::Forms()->Close();
    RetentionPacks::ClaimAndLeave(Offer(), [self = Ref(this)] { self->FormContextBase::OnBackClick(); });
}

void FreeRetentionPackContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Promotions().OnChanged); }

/// Shows the oldest free pack that the player hasn't taken yet. Closes the screen if there is none.
void FreeRetentionPackContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-bank-freeRetentionPack-formTitle");
    if (Offer->IsBusy) return;  // the player is just taking the pack, and then its own screen opens
    const auto isStillFree = [](const UserPromotionOffer& offer) {
        return offer.StateId != PromotionOfferStateId::Bought;
    };
    const auto offer = user.Promotions().GetFreeRetentionPromotions(isStillFree).FindMin([](const auto& each) {
        return std::pair(each->GivenTime, each->OfferId);
    });
    if (!offer) return AppViewModel::Forms()->CloseForm(FormType::FreeRetentionPackForm);
    const auto data = New<OfferData>(user, offer);
    data->OnExpired = [] { AppViewModel::Forms()->Leave(); };
    Offer->Set(data);
}

}
