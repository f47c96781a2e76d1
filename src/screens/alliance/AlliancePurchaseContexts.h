#pragma once

#include "screens/controls/ResourcesContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Parameters of the popup where the player buys cash for the alliance's city.
class PurchaseAllianceCashState : public StateFor<PopupType::PurchaseAllianceCashPopup> {
public:
    const bool CanUpgrade;  // true if the player may start the upgrade of the city
    explicit PurchaseAllianceCashState(bool canUpgrade) : CanUpgrade(canUpgrade) {}
};

/// Lets the player buy the missing cash for the next city level with gold. If the player may upgrade the city, the
/// purchase also starts the upgrade. The popup closes as soon as no cash is missing.
class PurchaseAllianceCashPopupContext : public PopupContextRefreshable<PurchaseAllianceCashState> {
    VANTREL_OBJECT(PurchaseAllianceCashPopupContext)
public:
    StringProperty RequiredAllianceCash;
    Child<ResourcesContext> Price;
    BoolProperty CanUpgrade;
    /// True if something besides cash is missing for the next level, so that the purchase doesn't start the upgrade.
    BoolProperty HasRequirements;
    IntProperty InfluenceBonus;
    StringProperty UpgradeTime;
    // An attack can destroy a level of the city or interrupt an upgrade. The alliance then gets back a part of the
    // price, in percent: `ResourcesReturnValue` for a destroyed level, `ResourcesReturnUpgradeValue` for an interrupted
    // upgrade.
    IntProperty ResourcesReturnValue, ResourcesReturnUpgradeValue;

    void OnPurchase();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    double _gold = 0;
};

/// Parameters of the popup where the player buys technology points for the alliance.
class PurchaseTechnologyPointsState : public StateFor<PopupType::PurchaseAllianceTechnologyPointsPopup> {
public:
    const int32_t TechId;
    explicit PurchaseTechnologyPointsState(int32_t techId) : TechId(techId) {}
};

/// Lets the player buy the missing technology points for the next level of a city technology with gold.
class PurchaseAllianceTechnologyPointsContext : public PopupContextRefreshable<PurchaseTechnologyPointsState> {
    VANTREL_OBJECT(PurchaseAllianceTechnologyPointsContext)
public:
    StringProperty Name;
    IntProperty Level, BonusValue;
    StringProperty RequiredTechnologyPoints;
    Child<ResourcesContext> Price;
    /// If possible, buying the points also starts the research for the next level of the technology. True if the player
    /// only buys the points. `HasRequirements` and `NeedsPermission` contain the reason.
    BoolProperty PurchaseOnly;
    /// True if another technology is being researched.
    BoolProperty HasRequirements;
    /// True if the player has no permission to start the research, so that another member must start it.
    BoolProperty NeedsPermission;
    DoubleProperty InfluenceBonus;
    StringProperty UpgradeTime;

    void OnPurchase();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    double _gold = 0;
};

}
