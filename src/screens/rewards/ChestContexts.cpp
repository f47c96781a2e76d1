#include "screens/rewards/ChestContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/commands/UserEditCmdQueue.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/RemoveBlueLightBonusCmd.h"
#include "model/market/SessionChestCommands.h"
#include "model/market/SessionChestWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBluelightData.h"
#include "model/market/UserBmiData.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GachaChestActivityPopupContext, PopupContextBase,
    FIELD(Header), FIELD(Picture), FIELD(Description), FIELD(HasRewards), FIELD(RewardsList), FIELD(CanActivateNext),
    FIELD(IsAvailableInPack), FIELD(HasMore), METHOD(OnOpenNext), METHOD(OnToOffer), METHOD(OnMoreClick))
VANTREL_TYPE(GachaChestDetailedInfoContext, FormContextBase, FIELD(RewardsList))
VANTREL_TYPE(SessionChestLoyaltyContext, PopupContextRefreshableBase,
    FIELD(TimeForPresent), FIELD(IsFinished), FIELD(HasReward), FIELD(IsLoading), FIELD(Gifts),
    METHOD(ButtonGetOnClick), METHOD(OnClose))
VANTREL_TYPE(BlueLightPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(TotalValue), FIELD(Content), FIELD(LossWarning), FIELD(ShowOpenButton), FIELD(Opened),
    FIELD(CanGoToItems), METHOD(OnOpenChest), METHOD(OnOpenBlackmarket), METHOD(OnClose))
VANTREL_TYPE(SubscriptionGiftPopupContext, PopupContextBase, FIELD(Rewards))

/// Returns the chest that the popup's button opens next: a chest without an expiry date, or else the chest that expires
/// first. Returns null if the player has no more chests. `Bmi` means black market item.
static std::optional<UserBmiData> FindNextChest(const UserReadGuard& user) {
    std::optional<UserBmiData> next;
    const auto& items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId();
    for (const auto& item : items[BlackMarketItemTypeId::GachaChestItems]) {
        if (!user.BlackMarket().HasItems(item->Id)) continue;
        const auto dates = user.BlackMarket().GetBmiBox(item->Id)->GetActiveExpiryDates(user.Normalization().Time());
        if (dates.IsNullOrEmpty()) return UserBmiData(item->Id, std::nullopt);
        const auto firstDate = dates.Min([](DateTime date) { return date; });
        if (!next || firstDate < next->ExpiryDate) next.emplace(item->Id, firstDate);
    }
    return next;
}

/// Returns an offer that contains chests of the type `GachaChestItems`, or null. Offers with the best chests are
/// preferred. `Bmi` means black market item.
static Ref<UserPromotionOffer> FindChestOffer(const UserReadGuard& user) {
    const auto& items =
        StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::GachaChestItems];
    for (const auto& item : items.OrderByDescending(&BlackMarketItem::Id))  // better chests have higher ids
        if (auto offer = OfferPacksHelper::GetFilteredOfferWithBmi(user, {item->Id})) return offer;
    return nullptr;
}

/// Changes the order of the rewards. The popup shows only the beginning of a long list, and the last rewards should be
/// visible, too. So they are moved between the first ones. For example, ten rewards get the order
/// 1, 2, 3, 10, 4, 9, 5, 8, 7, 6.
static List<Ref<TrophyItemData>> AlternateHalves(const List<Ref<TrophyItemData>>& rewards) {
    const int32_t count = rewards.Count();
    struct Entry {
        int32_t Place, Index;
        auto operator<=>(const Entry&) const = default;
    };
    auto entries = List<Entry>::New();
    for (int32_t i = 0; i < count; ++i) {
        const bool isFirstHalf = i < count / 2;
        // Sort the rewards by `Place`, so that the last rewards come between the first ones. In the first half, the
        // place is the index. In the second half, the last reward gets 2, the one before it gets 3, and so on. If two
        // rewards have the same place, the reward of the first half comes first.
        const int32_t indexFromEnd = count - 1 - i;
        entries.Add({.Place = isFirstHalf ? i : indexFromEnd + 2, .Index = i});
    }
    return entries.OrderBy([](const Entry& entry) { return entry; }).Select([&](const Entry& entry) {
        return rewards[entry.Index];
    });
}

/// Shows the title and says what happened: a single chest or all of the player's chests were opened, or expired chests
/// were removed.
void GachaChestActivityPopupContext::ShowTexts(GachaChestActivation type, const String& chestName, int32_t count) {
    if (type == GachaChestActivation::ActivateSingleChest) {
        Header.Set(chestName);
        Description.SetLocalizedValue("popups-gachaChestActivityPopup-singleChestOpen", chestName);
        return;
    }
    const bool isExpired = type == GachaChestActivation::ActivateAllExpiredChests;
    Header.SetLocalizedValue(isExpired ? "forms-gachaChestDetailedInfo-expired"
                                       : "popups-gachaChestActivityPopup-titleText");
    Description.SetLocalizedValue(isExpired ? "popups-gachaChestActivityPopup-showExpired"
                                            : "popups-gachaChestActivityPopup-activateAll",
                                  count);
}

/// Shows what was in the opened chests. The player doesn't get the content of expired chests, so the popup only says
/// that they were removed. After a single chest, also shows a button that opens the player's next chest, or an offer
/// with more chests.
void GachaChestActivityPopupContext::Set() {
    const auto& chests = CurrentState()->ActivatedChestItems;
    if (chests.IsNullOrEmpty()) return;
    const auto type = CurrentState()->ActivationType;
    const auto item = StaticData::Current()->BlackMarketData->GetType(chests[0]->GachaChestId);
    const bool isSingle = type == GachaChestActivation::ActivateSingleChest;
    ShowTexts(type, item ? LocalizedText::TextOf(item->Name) : String(""), chests.Count());
    HasRewards.Set(type != GachaChestActivation::ActivateAllExpiredChests);
    _total = New<UserPrize>();
    for (const auto& chest : chests) _total = _total->Merge(chest->Reward);
    const auto user = AppModel::ReadUser();
    Picture.Set(item ? TrophyDataFactory::GetIcon(user, *item)->Picture : String("ChestGolden"));
    constexpr int32_t MaxShown = 15;
    const auto trophies = TrophyDataFactory::Get(user, _total, {.ValueFormatRequired = true});
    HasMore.Set(HasRewards && trophies.Count() > MaxShown);
    RewardsList->Set(AlternateHalves(trophies).Take(MaxShown));

    // `FindNextChest` and `FindChestOffer` only find chests of the type `GachaChestItems`. So offer another chest only
    // if the opened one also had this type.
    const bool canContinue = isSingle && item && item->ItemTypeId() == BlackMarketItemTypeId::GachaChestItems;
    CanActivateNext.Set(canContinue && FindNextChest(user).has_value());
    IsAvailableInPack.Set(canContinue && !CanActivateNext && FindChestOffer(user));
}

void GachaChestActivityPopupContext::OnOpenNext() {
    const auto next = FindNextChest(AppModel::ReadUser());
    ClosePopup();
    if (next) ItemPurchase::Use(StaticData::Current()->BlackMarketData->GetType(next->TypeId), 1, next->ExpiryDate);
}

/// Opens the offer that contains more chests, if it still exists.
void GachaChestActivityPopupContext::OnToOffer() {
    const auto user = AppModel::ReadUser();
    const UserRef offer(user, FindChestOffer(user));
    ClosePopup();
    if (!offer.IsNull()) AppViewModel::Forms()->Open(New<BankState>(offer));
}

void GachaChestActivityPopupContext::OnMoreClick() {
    AppViewModel::Forms()->Open(New<GachaChestDetailedInfoState>(_total, CurrentState()->ActivationType));
    ClosePopup();
}

void GachaChestDetailedInfoContext::Refresh(const UserReadGuard& user) {
    const auto& state = *NotEmptyState();
    TitleText.SetLocalizedValue(state.ActivateType == GachaChestActivation::ActivateAllExpiredChests
                                    ? "forms-gachaChestDetailedInfo-expired"
                                    : "popups-gachaChestActivityPopup-titleText");
    RewardsList->Set(TrophyDataFactory::Get(user, state.Rewards, {.Mode = TrophyMode::Promotion}));
}

void SessionChestLoyaltyContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.SessionChest().ChestChanged);
}

/// Shows the time until the player gets a gift for staying in the game. When the time is over, asks the server for the
/// content of the gift and then shows it.
void SessionChestLoyaltyContext::Refresh(const UserReadGuard& user) {
    const auto remainingTime = user.SessionChest().NextChestFinishTime() - user.Normalization().Time();
    IsFinished.Set(remainingTime <= TimeSpan());
    TimeForPresent.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::ThreeValues));
    const auto prize = IsFinished ? user.SessionChest().AvailableChestReward() : nullptr;
    Gifts->Set(TrophyDataFactory::Get(user, prize));
    // The player may have collected this gift in an earlier popup, and the server hasn't answered yet. Then hide the
    // button for collecting it. If the player has collected the gift in this popup, `IsBusy` is true. The button can
    // then stay, because further taps are ignored.
    const auto wasCollectedBefore = [&] {
        return !IsBusy && AppModel::UserEditCmdQueue().IsUnderWay(*New<ClaimSessionChestRewardCmd>());
    };
    HasReward.Set(prize && !wasCollectedBefore());
    IsLoading.Set(IsFinished && !prize);
    if (IsLoading && _contentRequest->CanSend()) _contentRequest->Send(New<CalculateRewardCmd>());
}

void SessionChestLoyaltyContext::ButtonGetOnClick() {
    const auto claim = DoLater(New<ClaimSessionChestRewardCmd>(), {this, &SessionChestLoyaltyContext::OnClose});
    const auto reward = AppModel::ReadUser().SessionChest().AvailableChestReward();
    ResourcesCapacityHelper::TakeReward(reward, claim);
}

/// Shows a chest that the player has earned by payments during the event `Bluelight`, and what is in it. If the player
/// hasn't seen this chest before, informs the server that the player has seen it now, so that the popup doesn't open by
/// itself again.
void BlueLightPopupContext::Initialize(const UserReadGuard& user) {
    _chestId = CurrentState ? CurrentState->BlackMarketItemId : 0;
    // `ObtainedBonusIds` contains the chests that the player hasn't seen yet. If the caller hasn't named a chest, show
    // the first one of them.
    const auto event = user.Bluelight().States().FirstOrDefault([this](const auto& each) {
        return !each->ObtainedBonusIds.IsNullOrEmpty() && (!_chestId || each->ObtainedBonusIds.Contains(_chestId));
    });
    if (event) {
        if (!_chestId) _chestId = event->ObtainedBonusIds[0];
        New<RemoveBlueLightBonusCmd>(event->EventId, _chestId)->Hide()->DisableErrorPopup()->Execute();
    }
    const auto chest = StaticData::Current()->BlackMarketData->GetType(_chestId);
    if (!chest || !chest->BluelightBonusData) return;
    Name.Set(LocalizedText::TextOf(chest->Name));
    TotalValue.Set(chest->BluelightBonusData->PriceCrystals);
    Content->Set(TrophyDataFactory::Get(user, chest->BluelightBonusData->Prize));
    Opened.Set(CurrentState && CurrentState->IsOpened);
    CanGoToItems.Set(false);  // until the player opens the chest and gets the items
    ShowOpenButton.Set(!Opened && user.BlackMarket().HasItems(_chestId));
}

/// Warns the player before the chest is opened if some of its resources don't fit into the stores. The player can keep
/// the chest and open it later.
void BlueLightPopupContext::Refresh(const UserReadGuard& user) {
    const auto chest = ShowOpenButton ? StaticData::Current()->BlackMarketData->GetType(_chestId) : nullptr;
    LossWarning.Set(chest ? ResourcesCapacityHelper::GetLossWarning(user, chest->BluelightBonusData->Prize) : "");
}

/// Opens the chest. If much of its resources would be lost because the stores are full, the player must confirm this
/// first.
void BlueLightPopupContext::OnOpenChest() {
    constexpr int32_t Count = 1;
    const auto onOpened = [self = Ref(this)] {
        self->ShowOpenButton.Set(false);
        self->LossWarning.Set("");
        self->Opened.Set(true);
        self->CanGoToItems.Set(true);
    };
    ItemChecks::BeforeUse(StaticData::Current()->BlackMarketData->GetType(_chestId), Count,
                          DoLater(New<ActivateBlackMarketItemCmd>(_chestId, Count), onOpened));
}

void BlueLightPopupContext::OnOpenBlackmarket() {
    const auto chest = StaticData::Current()->BlackMarketData->GetType(_chestId);
    AppViewModel::Forms()->Open(
        FormType::MyItemsForm,
        New<BlackMarketState>(Categories::MiscItems, chest->BluelightBonusData->Prize->BlackMarketItems));
    CloseInNextFrame();  // close last, so that the next chest waits until the player leaves the list
}

void BlueLightPopupContext::OnClosed() {
    if (CurrentState) CurrentState->CloseCallback.SafeInvoke();
}

void SubscriptionGiftPopupContext::Set() {
    Rewards->Set(TrophyDataFactory::Get(AppModel::ReadUser(), CurrentState()->Prize,
                                        {.ValueFormatRequired = true, .CountVisibilityThreshold = 1}));
}

}
