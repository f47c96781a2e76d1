#include "screens/alliance/AlliancePurchaseContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(PurchaseAllianceCashPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Popups.PurchaseAllianceCashPopupContext",
    FIELD(RequiredAllianceCash), FIELD(Price), FIELD(CanUpgrade), FIELD(HasRequirements), FIELD(InfluenceBonus),
    FIELD(UpgradeTime), FIELD(ResourcesReturnValue), FIELD(ResourcesReturnUpgradeValue), METHOD(OnPurchase))
VANTREL_TYPE(PurchaseAllianceTechnologyPointsContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Popups.PurchaseAllianceTechnologyPointsContext",
    FIELD(Name), FIELD(Level), FIELD(BonusValue), FIELD(RequiredTechnologyPoints), FIELD(Price), FIELD(PurchaseOnly),
    FIELD(HasRequirements),
    FIELD(InfluenceBonus), FIELD(UpgradeTime), METHOD(OnPurchase))

static const StaticAllianceCityData& Rules() { return *StaticData::Current()->AllianceCityData; }

static String TextOf(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues); }

void PurchaseAllianceCashPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

void PurchaseAllianceCashPopupContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const auto next =
        city.Id() && !city.IsAllianceCityUpgrading() ? Rules().GetCityLevelInfo(city.Level() + 1) : nullptr;
    const double missing = next ? next->UpgradePriceCash - (city.Resources() ? city.Resources()->Cash : 0) : 0;
    if (missing <= 0) return ClosePopup();
    const auto status = city.Buyable->Status;
    const bool isPossible = status == BuyableStatus::CanBeBought || status == BuyableStatus::NotEnoughResources;
    CanUpgrade.Set(isPossible && CurrentState->CanUpgrade);
    HasRequirements.Set(!isPossible && CurrentState->CanUpgrade);
    RequiredAllianceCash.Set(FormatHelper::Amount(missing));
    _gold = missing * Rules().AllianceCashPriceCrystals;
    Price->SetPrice(user, Resources::FromGoldMoney(_gold));
    InfluenceBonus.Set(next->StaticInfluenceBonus);
    UpgradeTime.Set(TextOf(TimeSpan::FromHours(next->UpgradeTimeHrs)));
    ResourcesReturnValue.Set(ToInt32(Rules().DowngradeReturnResourceCoeff * 100));
    ResourcesReturnUpgradeValue.Set(ToInt32(Rules().DowngradeWhenUpgradeReturnResourcesCoeff * 100));
}

void PurchaseAllianceCashPopupContext::OnPurchase() {
    MiniBankHelper::ValidatePurchase({.Price = Resources::FromGoldMoney(_gold),
                                      .OnOkCallback = Agreed(New<BuyCashCmd>(CanUpgrade)->BlockUi(),
                                                             {this, &PurchaseAllianceCashPopupContext::ClosePopup}),
                                      .IsAgreed = true});
}

void PurchaseAllianceTechnologyPointsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(user.Alliance().City().Technology().OnChanged);
}

void PurchaseAllianceTechnologyPointsContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const auto type = Rules().GetTechnologyType(CurrentState->TechId);
    const auto technology = city.Technology()[CurrentState->TechId];
    const int32_t level = technology ? technology->Level() : 0;
    const auto next = city.Id() && type ? type->GetLevelInfo(level) : nullptr;
    const double missing =
        next ? next->AllianceTechPointsPrice - (city.Resources() ? city.Resources()->TechPoints : 0) : 0;
    if (missing <= 0) return ClosePopup();
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.Set(level + 1);
    BonusValue.Set(ToInt32(AllianceCityHelper::GetBonusValue(type, level + 1)));
    HasRequirements.Set(city.Technology().ResearchingTechnologies().Count() > 0);
    PurchaseOnly.Set(HasRequirements || !AllianceCityHelper::GetIfCanUpgrade(user));
    RequiredTechnologyPoints.Set(FormatHelper::Amount(missing));
    _gold = missing * Rules().AllianceTechPointsPriceCrystals;
    Price->SetPrice(user, Resources::FromGoldMoney(_gold));
    InfluenceBonus.Set(next->InfluenceBonus);
    UpgradeTime.Set(TextOf(TimeSpan::FromSeconds(next->ConstructionSeconds)));
}

void PurchaseAllianceTechnologyPointsContext::OnPurchase() {
    MiniBankHelper::ValidatePurchase(
        {.Price = Resources::FromGoldMoney(_gold),
         .OnOkCallback = Agreed(New<BuyTechPointsCmd>(CurrentState->TechId, !PurchaseOnly)->BlockUi(),
                                {this, &PurchaseAllianceTechnologyPointsContext::ClosePopup}),
         .IsAgreed = true});
}
}
