#include "screens/boosts/BoostContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/rewards/TrophyKinds.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BoostItemContext, Context,
    FIELD(Name), FIELD(Picture), FIELD(AccelerationValue), FIELD(AmountInStock), FIELD(IsInStock), METHOD(OnUseItem))
VANTREL_TYPE(BoostContext, FormContextBase,
    FIELD(Job), FIELD(BoostWithScrewsCost), FIELD(UnitTypeName), FIELD(UnitsCount), FIELD(HasProgress), FIELD(Boosts),
    METHOD(OnBoostWithScrews), METHOD(OnBuyBoosts))

/// Returns how many seconds the item saves. Returns 0 for an item that saves a percentage of the total time.
static double GetSavedSeconds(const BlackMarketItem& item) {
    if (item.GeneralReviveBoostData) return item.GeneralReviveBoostData->TimeSeconds;
    if (item.BoostData) return item.BoostData->TimeSeconds;
    return item.BoostTowerUpgradeData->IsFactor ? 0 : item.BoostTowerUpgradeData->BoostValue;
}
/// Returns which fraction of the total time the item saves, from 0 to 1. Returns 0 for an item that saves a fixed time.
static double GetSavedPart(const BlackMarketItem& item) {
    if (item.GeneralReviveBoostData) return 0;
    if (item.BoostData) return item.BoostData->TimeFactor > 0 ? 1 - item.BoostData->TimeFactor : 0;
    return item.BoostTowerUpgradeData->IsFactor ? item.BoostTowerUpgradeData->BoostValue : 0;
}

static String GetNameKey(const BlackMarketItem& item) {
    if (item.GeneralReviveBoostData) return "forms-blackMarket-items-generalRevivalHeader";
    if (item.BoostData && GetSavedPart(item) > 0) return "forms-blackMarket-item-sendingTroopsBoostName";
    if (item.BoostData && item.BoostData->ApplicableForTroops) return "forms-blackMarket-items-troopsHiringBoostHeader";
    if (item.BoostData && item.BoostData->ApplicableForLayer == SceneLayer::Future)
        return "forms-blackMarket-items-constructionFutureBoostHeader";
    return "forms-blackMarket-items-constructionBoostHeader";
}

/// Shows how much time the item saves, as a duration or in percent, and how many the player has.
void BoostItemContext::Set(const Params& params) {
    _params = params;
    const auto& item = *params.Item;
    const auto savedPart = GetSavedPart(item);
    Name.SetLocalizedValue(GetNameKey(item));
    const auto* kind = TrophyKind::Of(item);
    Picture.Set(kind ? kind->PictureOf(item.Id) : "Time");
    const auto savedTime = TimeSpan::FromSeconds(GetSavedSeconds(item));
    AccelerationValue.Set(savedPart > 0 ? FormatHelper::Percent(RoundHalfToEven(savedPart * 100))
                                        : FormatHelper::GetDateTimeString(savedTime, DateFormatModes::Full,
                                                                          {.LongNames = true, .IgnoreWeeks = true}));
    AmountInStock.SetLocalizedValue("forms-blackMarket-items-inStock", params.Count);
    IsInStock.Set(params.Count > 0);
}

void BoostItemContext::OnUseItem() {
    if (IsInStock) _params.OnUse.SafeInvoke(_params.Item->Id);
}

void BoostContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState) CurrentState->Subscribe(user, Subscriber);
}

/// Shows the job and the items that can speed it up. Closes the screen when the job is finished or can't be sped up any
/// more.
void BoostContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return AppViewModel::Forms()->OpenPrevious();
    if (!CurrentState->IsRunning(user) || !CurrentState->CanBoost(user)) {
        // After a building is finished, the player returns to the base.
        const bool isBuilding = CurrentState->Type() == BoostActionType::Building;
        return isBuilding ? AppViewModel::Forms()->Leave() : AppViewModel::Forms()->OpenPrevious();
    }
    TitleText.SetLocalizedValue("forms-boost-header");
    UnitTypeName.Set(CurrentState->GetName(user));
    UnitsCount.Set(CurrentState->GetCount(user));
    HasProgress.Set(CurrentState->GetProgress(user).has_value());
    BoostWithScrewsCost.Set(CurrentState->GetScrewsPrice(user));  // the repair of an outpost can cost screws
    Job->Set(user, CurrentState);
    ShowItems(user);
}

/// Lists the player's items that can speed up the job, the weakest ones first.
void BoostContext::ShowItems(const UserReadGuard& user) {
    auto items = List<BoostItemContext::Params>::New();
    for (const auto& item : StaticData::Current()->BlackMarketData->Items) {
        const auto count = user.BlackMarket().GetItemsCount(item->Id);
        // Keep an item in the list after the player has used the last one. Otherwise the rows below would move under
        // the player's finger.
        const bool isShown = count > 0 || _shownItemIds.Contains(item->Id);
        if (!isShown || !CurrentState->Takes(user, *item)) continue;
        // Some items exist twice with the same effect: one to buy, and one to win. Both share a row. A tap on the row
        // should first use the won item, because it may expire. The won item comes later in the configuration, so let
        // later items replace earlier ones in the row.
        const auto sameEffect = std::ranges::find_if(items, [&](const BoostItemContext::Params& each) {
            return GetSavedSeconds(*each.Item) == GetSavedSeconds(*item) &&
                   GetSavedPart(*each.Item) == GetSavedPart(*item) && GetNameKey(*each.Item) == GetNameKey(*item);
        });
        if (sameEffect != items.end()) {
            if (count > 0) sameEffect->Item = item;
            sameEffect->Count += count;
        } else {
            items.Add({item, count, {this, &BoostContext::UseItem}});
        }
    }
    _shownItemIds = items.Select([](const auto& each) { return each.Item->Id; });
    // An item saves either a fixed time or a part of the total time, so one of these numbers is 0.
    Boosts->Set(items.OrderBy([](const auto& each) { return GetSavedSeconds(*each.Item) + GetSavedPart(*each.Item); }));
}

void BoostContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!CurrentState || !CurrentState->IsRunning(user) || !CurrentState->CanBoost(user)) return MarkAsDirty();
    BoostWithScrewsCost.Set(CurrentState->GetScrewsPrice(user));
}

/// Returns a question if the player would waste more than half of an item, otherwise "". For example, an item that
/// saves 8 hours is wasted on a job that ends in 3 hours. It is also wasted if the player can finish the job for free
/// in 3 hours.
static String GetWasteWarning(const UserReadGuard& user, const BoostState& job, const BlackMarketItem& item) {
    const auto leftTime = job.GetLeftTime(user);
    const auto savedTime = TimeSpan::FromSeconds(GetSavedSeconds(item));
    const bool savesFixedTime = GetSavedPart(item) == 0;
    if (!savesFixedTime || !leftTime) return "";
    const auto isWaste = [=](TimeSpan usefulTime) { return usefulTime.TotalSeconds() * 2 < savedTime.TotalSeconds(); };
    // The question has the same hours and minutes as the screen behind it. It leaves out the seconds, because the time
    // on the screen counts down and the time in the question doesn't.
    const auto format = [](TimeSpan time) {
        const auto mode = time.TotalHours() >= 1 ? DateFormatModes::Short : DateFormatModes::Single;
        return FormatHelper::GetDateTimeString(time, mode);
    };
    if (isWaste(*leftTime)) return Localized("forms-boost-waste", format(*leftTime), format(savedTime));
    if (!job.BecomesFree()) return "";
    const auto timeUntilFree = BoostsHelper::GetBoostLeftTime(user, leftTime);
    if (timeUntilFree <= TimeSpan() || !isWaste(timeUntilFree)) return "";
    return Localized("forms-boost-wasteSoonFree", format(timeUntilFree), format(savedTime));
}

/// Uses the item. First asks for a confirmation if the job has a warning, for example because the target of a march has
/// a shield. If there is no such warning, asks if more than half of the saved time would be wasted.
void BoostContext::UseItem(int32_t itemId) {
    const auto user = AppModel::ReadUser();
    String warning = CurrentState->GetWarning(user);
    if (warning == "") warning = GetWasteWarning(user, *CurrentState, *StaticBlackMarketData::Find(itemId));
    if (warning == "")
        Do(CurrentState->Boost(itemId));
    else
        Ask(warning, CurrentState->Boost(itemId));
}

void BoostContext::OnBoostWithScrews() {
    if (BoostWithScrewsCost <= 0) return;
    if (!AppModel::ReadUser().ExternalBuildings().CanSubtractScrews(BoostWithScrewsCost))
        return ShowMessage("forms-externalBuilding-notEnoughScrewsAlert");
    Do(CurrentState->BoostWithScrews());
}

void BoostContext::OnBuyBoosts() {
    const auto category = CurrentState->Shop(AppModel::ReadUser());
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(category));
}

}
