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
    FIELD(RequiredAllianceCash), FIELD(Price), FIELD(CanUpgrade), FIELD(HasRequirements), FIELD(InfluenceBonus),
    FIELD(UpgradeTime), FIELD(ResourcesReturnValue), FIELD(ResourcesReturnUpgradeValue), METHOD(OnPurchase))
VANTREL_TYPE(PurchaseAllianceTechnologyPointsContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(Level), FIELD(BonusValue), FIELD(RequiredTechnologyPoints), FIELD(Price), FIELD(PurchaseOnly),
    FIELD(HasRequirements), FIELD(NeedsPermission), FIELD(InfluenceBonus), FIELD(UpgradeTime), METHOD(OnPurchase))

static const StaticAllianceCityData& Rules() { return *StaticData::Current()->AllianceCityData; }

static String FormatTime(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues); }

void PurchaseAllianceCashPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
}

/// An alliance pays for the next level of its city with cash. If it has too little, a member can buy the missing cash
/// with gold. Shows the next level and the price in gold. Closes the popup if no cash is missing any more, for example
/// because another member has bought it.
void PurchaseAllianceCashPopupContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const auto nextLevel =
        city.Id() && !city.IsAllianceCityUpgrading() ? Rules().GetCityLevelInfo(city.Level() + 1) : nullptr;
    const double ownedCash = city.Resources() ? city.Resources()->Cash : 0;
    const double missingCash = nextLevel ? nextLevel->UpgradePriceCash - ownedCash : 0;
    if (missingCash <= 0) return ClosePopup();
    // If the player has the permission for the upgrade (`CurrentState->CanUpgrade`), buying the cash also starts the
    // upgrade. But if the alliance also needs something else for it, for example more towers, the player only buys the
    // cash. `HasRequirements` shows a text that explains this.
    const auto status = city.Buyable->Status;
    const bool lacksOnlyCash = status == BuyableStatus::CanBeBought || status == BuyableStatus::NotEnoughResources;
    CanUpgrade.Set(lacksOnlyCash && CurrentState->CanUpgrade);
    HasRequirements.Set(!lacksOnlyCash && CurrentState->CanUpgrade);
    RequiredAllianceCash.Set(FormatHelper::Amount(missingCash));
    _gold = missingCash * Rules().AllianceCashPriceCrystals;
    Price->SetPrice(user, Resources::FromGoldMoney(_gold));
    InfluenceBonus.Set(nextLevel->StaticInfluenceBonus);
    UpgradeTime.Set(FormatTime(TimeSpan::FromHours(nextLevel->UpgradeTimeHrs)));
    ResourcesReturnValue.Set(ToInt32(Rules().DowngradeReturnResourceFactor * 100));
    ResourcesReturnUpgradeValue.Set(ToInt32(Rules().DowngradeWhenUpgradeReturnResourcesFactor * 100));
}

void PurchaseAllianceCashPopupContext::OnPurchase() {
    MiniBankHelper::ValidatePurchase({.Price = Resources::FromGoldMoney(_gold),
                                      .OnOkCallback = DoLater(New<BuyCashCmd>(CanUpgrade)->BlockUi(),
                                                             {this, &PurchaseAllianceCashPopupContext::ClosePopup}),
                                      .IsAgreed = true});
}

void PurchaseAllianceTechnologyPointsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    Subscriber.Enable(user.Alliance().City().Technology().OnChanged);
}

/// An alliance pays for the technologies of its city with technology points. If it has too few, a member can buy the
/// missing points with gold. Shows the next level of a technology and the price in gold. Closes the popup if no points
/// are missing any more, for example because another member has bought them.
void PurchaseAllianceTechnologyPointsContext::Refresh(const UserReadGuard& user) {
    const auto& city = user.Alliance().City();
    const auto type = Rules().GetTechnologyType(CurrentState->TechId);
    const auto technology = city.Technology()[CurrentState->TechId];
    const int32_t level = technology ? technology->Level() : 0;
    const auto nextLevel = city.Id() && type ? type->GetLevelInfo(level) : nullptr;  // index 0 is level 1
    const double ownedPoints = city.Resources() ? city.Resources()->TechPoints : 0;
    const double missingPoints = nextLevel ? nextLevel->AllianceTechPointsPrice - ownedPoints : 0;
    if (missingPoints <= 0) return ClosePopup();
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.Set(level + 1);
    BonusValue.Set(ToInt32(AllianceCityHelper::GetBonusValue(type, level + 1)));
    // Two things can prevent the research from starting now: another running research (`HasRequirements`) or a missing
    // permission (`NeedsPermission`). The player can buy the points anyway, and the alliance keeps them for later.
    HasRequirements.Set(city.Technology().ResearchingTechnologies().Count() > 0);
    NeedsPermission.Set(!AllianceCityHelper::GetIfCanUpgrade(user));
    PurchaseOnly.Set(HasRequirements || NeedsPermission);
    RequiredTechnologyPoints.Set(FormatHelper::Amount(missingPoints));
    _gold = missingPoints * Rules().AllianceTechPointsPriceCrystals;
    Price->SetPrice(user, Resources::FromGoldMoney(_gold));
    InfluenceBonus.Set(nextLevel->InfluenceBonus);
    UpgradeTime.Set(FormatTime(TimeSpan::FromSeconds(nextLevel->ConstructionSeconds)));
}

void PurchaseAllianceTechnologyPointsContext::OnPurchase() {
    MiniBankHelper::ValidatePurchase(
        {.Price = Resources::FromGoldMoney(_gold),
         .OnOkCallback = DoLater(New<BuyTechPointsCmd>(CurrentState->TechId, !PurchaseOnly)->BlockUi(),
                                {this, &PurchaseAllianceTechnologyPointsContext::ClosePopup}),
         .IsAgreed = true});
}
}
