#pragma once

#include "net/QuietRequest.h"
#include "screens/boosts/JobContext.h"
#include "screens/controls/ResourcesContext.h"

namespace vantrel {

class Location;
enum class TowerFortificationTypeId : int32_t;

/// The next level of a tower, or of one of its fortifications: members give its price part by part, then one of them
/// starts the upgrade, which takes its time.
class TowerUpgradeContext : public RefreshableContext {
    VANTREL_OBJECT(TowerUpgradeContext)
public:
    IntProperty CurrentLevel, MaxLevel;
    BoolProperty IsMaxLevel;

    IntProperty ResourcesSendings, MaxResourcesSendings;
    /// The part of them that was given.
    FloatProperty UpgradesOccupancy;
    /// The player may give resources.
    BoolProperty ShowUpgradeBlock;
    /// All were given: it can be started, by those who may.
    BoolProperty FullResources, CanUpgrade;
    /// Of one part.
    Child<ResourcesContext> UpgradeCost;
    /// In gold, to have the level at once.
    Child<ResourcesContext> FullUpgradeCost;
    StringProperty UpgradeTime;

    /// The upgrade.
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
    /// Tells the player why not.
    bool IsRefused(bool isStart) const;
    Action<> Contribution(const Resources& resources, bool isStart);

    UserRef<Location> _tower;
    std::optional<TowerFortificationTypeId> _fortification;
    Ref<Resources> _part;
    const Ref<QuietRequest> _reload = New<QuietRequest>(TimeSpan(10 * TimeSpan::TicksPerSecond));
};

}
