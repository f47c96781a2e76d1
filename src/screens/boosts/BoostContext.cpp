#include "screens/boosts/BoostContext.h"

#include <limits>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(BoostItemContext, SimpleContext, "Assets.Mobile.ViewModel.Boosts.BoostItemContext",
    FIELD(Name), FIELD(AccelerationValue), FIELD(AmountInStock), FIELD(AccelerationIconId), FIELD(EmitterBoost),
    FIELD(TroopsHiringBoost), FIELD(BoostSendingTroopsFlag), FIELD(IsFutureBoost), METHOD(OnUseItem))
VANTREL_TYPE(BoostContext, FormContextBase, "Assets.Mobile.ViewModel.Boosts.BoostContext",
    FIELD(StartValue), FIELD(LeftTime), FIELD(DevelopTime), FIELD(ShowDuration), FIELD(FreeBoostLeftTime),
    FIELD(FreeBoostComing), FIELD(BoostCost), FIELD(BoostWithScrewsCost), FIELD(FreeBoost), FIELD(HideButton),
    FIELD(UnitTypeName), FIELD(UnitsCount), FIELD(IsQueue), FIELD(IsOrder), FIELD(BoostActionType), FIELD(Boosts),
    METHOD(OnBoost), METHOD(OnBoostWithScrews), METHOD(OnBuyBoosts))

static double SecondsOf(const BlackMarketItem& item) {
    if (item.GeneralReviveBoostData) return item.GeneralReviveBoostData->TimeSeconds;
    return item.BoostData ? item.BoostData->TimeSeconds : item.BoostTowerUpgradeData->IsCoefficient ? 0 : item.BoostTowerUpgradeData->BoostValue;
}
/// The part that it takes off the time.
static double PartOf(const BlackMarketItem& item) {
    if (item.GeneralReviveBoostData) return 0;
    if (item.BoostData) return item.BoostData->SpeedUpCoeficient > 0 ? 1 - item.BoostData->SpeedUpCoeficient : 0;
    return item.BoostTowerUpgradeData->IsCoefficient ? item.BoostTowerUpgradeData->BoostValue : 0;
}

void BoostItemContext::Set(const Params& params) {
    _params = params;
    const auto& item = *params.Item;
    const auto part = PartOf(item);
    const bool isForTroops = item.BoostData && item.BoostData->ApplicableForTroops;
    const bool isFuture = item.BoostData && item.BoostData->ApplicableForLayer == SceneLayer::Future;
    Name.SetLocalizedValue(item.GeneralReviveBoostData      ? "forms-blackMarket-items-generalRevivalHeader"
                           : item.BoostData && part > 0 ? "forms-blackMarket-item-sendingTroopsBoostName"
                           : isForTroops              ? "forms-blackMarket-items-troopsHiringBoostHeader"
                           : isFuture                 ? "forms-blackMarket-items-constructionFutureBoostHeader"
                                                      : "forms-blackMarket-items-constructionBoostHeader");
    AccelerationValue.Set(part > 0 ? Format("{0}%", static_cast<int32_t>(part * 100))
                                   : FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(SecondsOf(item)), DateFormatModes::Full,
                                                                     {.LongNames = true, .IgnoreWeeks = true}));
    AmountInStock.SetLocalizedValue("forms-blackMarket-items-inStock", params.Count);
    AccelerationIconId.Set(item.BoostTowerUpgradeData ? BoostsHelper::GetTowerBoostIconId(item) : item.Id);
    EmitterBoost.Set(item.BoostTowerUpgradeData != nullptr);
    TroopsHiringBoost.Set(isForTroops);
    BoostSendingTroopsFlag.Set(item.BoostData && part > 0);
    IsFutureBoost.Set(isFuture);
}

void BoostItemContext::OnUseItem() { _params.OnUse.SafeInvoke(_params.Item->Id); }

void BoostContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState) CurrentState->Subscribe(user, Subscriber);
}

void BoostContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState || !CurrentState->IsRunning(user)) {
        HideButton.Set(true);
        return AppViewModel::Forms()->OpenPrevious();
    }
    const auto type = CurrentState->Type();
    TitleText.SetLocalizedValue("forms-boost-header");
    BoostActionType.Set(static_cast<int32_t>(type));
    IsOrder.Set(type == vantrel::BoostActionType::TroopsOrder);
    IsQueue.Set(type == vantrel::BoostActionType::TroopsQueue);
    UnitTypeName.Set(CurrentState->GetName(user));
    UnitsCount.Set(CurrentState->GetCount(user));

    auto items = List<BoostItemContext::Params>::New();
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        if (const auto count = user.BlackMarket().GetItemsCount(item->Id); count > 0 && CurrentState->Takes(user, *item))
            items.Add({item, count, {this, &BoostContext::UseItem}});
    // The weakest first.
    Boosts->Set(items.OrderBy([](const auto& each) { return SecondsOf(*each.Item) + PartOf(*each.Item); }));

    const auto progress = CurrentState->GetProgress(user);
    const auto left = CurrentState->GetLeftTime(user);
    StartValue.Set(static_cast<float>(progress.value_or(0)));
    LeftTime.Set(progress && left ? static_cast<float>(left->TotalSeconds()) : std::numeric_limits<float>::infinity());
    RefreshOnNormalized(user);
}

void BoostContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!CurrentState || !CurrentState->IsRunning(user)) return MarkAsDirty();
    const auto left = CurrentState->GetLeftTime(user);
    DevelopTime.Set(left && left->TotalSeconds() >= 1 ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Full) : String(""));
    ShowDuration.Set(DevelopTime.Value() != "");
    _price = CurrentState->GetPrice(user);
    // Generals take topazes, all else gold.
    const double cost = _price ? _price->GetAny() : 0;
    const bool costs = cost != 0;
    FreeBoost.Set(_price && !costs && left && *left > TimeSpan());
    BoostCost.Set(static_cast<int32_t>(cost));
    BoostWithScrewsCost.Set(CurrentState->GetScrewsPrice(user));
    HideButton.Set(!_price);
    const auto untilFree = BoostsHelper::GetBoostLeftTime(user, left);
    FreeBoostComing.Set(costs && !IsQueue && CurrentState->Type() != vantrel::BoostActionType::GeneralRevival && untilFree > TimeSpan());
    FreeBoostLeftTime.Set(FreeBoostComing ? FormatHelper::GetDateTimeString(untilFree, DateFormatModes::Full) : String(""));
}

void BoostContext::UseItem(int32_t itemId) {
    CurrentState->Boost(itemId, nullptr, {this, &BoostContext::MarkAsDirty});
}

void BoostContext::OnBoost() {
    if (!_price || HideButton) return;
    const Action<> boost = [self = Ref(this)] {
        self->CurrentState->Boost({}, [self] { self->HideButton.Set(true); }, {self.Get(), &BoostContext::MarkAsDirty});
    };
    if (FreeBoost)
        boost();
    else
        MiniBankHelper::ValidatePurchase({.Price = _price, .OnOkCallback = boost});
}

void BoostContext::OnBoostWithScrews() {
    if (BoostWithScrewsCost <= 0) return;
    if (!AppModel::ReadUserOrUseCurrent().ExternalBuildings().CanSubstractScrews(BoostWithScrewsCost))
        return AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("forms-externalBuilding-notEnoughScrewsAlert"));
    CurrentState->BoostWithScrews({this, &BoostContext::MarkAsDirty});
}

void BoostContext::OnBuyBoosts() {
    const auto category = CurrentState->Shop(AppModel::ReadUserOrUseCurrent());
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(category));
}

}
