#pragma once

#include "screens/controls/ResourcesContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// `PopupType::PurchaseAllianceCashPopup`
class PurchaseAllianceCashState : public Object {
public:
    const bool CanUpgrade;  // the player may begin the city's next level
    explicit PurchaseAllianceCashState(bool canUpgrade) : CanUpgrade(canUpgrade) {}
};

/// The player pays what the next level of his alliance's city lacks, and begins it if he may. Closes when somebody else
/// was faster.
class PurchaseAllianceCashPopupContext : public PopupContextRefreshable<PurchaseAllianceCashState> {
    VANTREL_OBJECT(PurchaseAllianceCashPopupContext)
public:
    StringProperty RequiredAllianceCash;
    Child<ResourcesContext> Price;
    BoolProperty CanUpgrade;
    /// The next level takes something else that is missing.
    BoolProperty HasRequirements;
    IntProperty InfluenceBonus;
    StringProperty UpgradeTime;
    // What comes back, in percent: after enemies took the level, and of an upgrade that they interrupted.
    IntProperty ResourcesReturnValue, ResourcesReturnUpgradeValue;

    void OnPurchase();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    double _gold = 0;
};

/// `PopupType::PurchaseAllianceTechnologyPointsPopup`
class PurchaseTechnologyPointsState : public Object {
public:
    const int32_t TechId;
    explicit PurchaseTechnologyPointsState(int32_t techId) : TechId(techId) {}
};

/// The same for the next level of a technology.
class PurchaseAllianceTechnologyPointsContext : public PopupContextRefreshable<PurchaseTechnologyPointsState> {
    VANTREL_OBJECT(PurchaseAllianceTechnologyPointsContext)
public:
    StringProperty Name;
    IntProperty Level, BonusValue;
    StringProperty RequiredTechnologyPoints;
    Child<ResourcesContext> Price;
    /// The research can't begin with it.
    BoolProperty PurchaseOnly;
    /// Another technology is being researched.
    BoolProperty HasRequirements;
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
