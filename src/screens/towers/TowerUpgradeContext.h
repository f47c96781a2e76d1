#pragma once

#include "net/QuietRequest.h"
#include "screens/boosts/JobContext.h"
#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class Location;
enum class TowerFortificationTypeId : int32_t;

/// Shows the next level of a tower or a fortification. Members pay the price in several parts. Then one of them starts
/// the upgrade.
class TowerUpgradeContext : public RefreshableContext {
    VANTREL_OBJECT(TowerUpgradeContext)
public:
    IntProperty CurrentLevel, MaxLevel;
    BoolProperty IsMaxLevel;

    IntProperty ResourcesSendings, MaxResourcesSendings;
    /// The paid part of the price, from 0 to 1.
    FloatProperty UpgradesOccupancy;
    /// True if the player may give resources for the next level. Otherwise the screen hides the price and the buttons
    /// for this.
    BoolProperty ShowUpgradeBlock;
    /// `FullResources` is true if the whole price is paid. `CanUpgrade` is true if the player may also start the
    /// upgrade.
    BoolProperty FullResources, CanUpgrade;
    /// The members pay for the upgrade in equal parts. This is the price of one part.
    Child<ResourcesContext> UpgradeCost;
    /// The price in gold for reaching the next level immediately.
    Child<ResourcesContext> FullUpgradeCost;
    StringProperty UpgradeTime;

    /// The progress of the running upgrade, with a button to finish it earlier.
    Child<JobContext> Job;

    void Set(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification = {});

    void OnSendResources();
    void OnUpgrade();
    void OnSendGoldMoney();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<Resources> GetFullPrice(const UserReadGuard& user) const;
    String GetRefusal(const UserReadGuard& user, bool isStart) const;
    /// If `isStart` is true, checks whether the player can start the upgrade. Otherwise checks whether the player can
    /// give resources for it. If this isn't possible now, shows the reason and returns true.
    bool IsRefused(bool isStart) const;
    /// Returns an action that gives resources for the upgrade. If `isStart` is true, the action also starts the
    /// upgrade.
    Action<> MakeContribution(const Resources& resources, bool isStart);

    UserRef<Location> _tower;
    std::optional<TowerFortificationTypeId> _fortification;
    Ref<Resources> _priceOfPart;
    const Ref<QuietRequest> _reload = New<QuietRequest>(TimeSpan(10 * TimeSpan::TicksPerSecond));
};

}
