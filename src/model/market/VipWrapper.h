#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketItem;
class Resources;
class UserEditGuard;
class UserVipData;
class VipLevelInfo;
class VipState;

/// The data that is needed to undo a change of the VIP level, or of the time in which its bonuses are active.
class VipUndoState : public Object {
public:
    bool VipStateActivated = false;  // true if the change started this time
    DateTime PrevLastDateVipActivatorUsed;
    std::optional<DateTime> PrevNextAvailableRobberyDate;
    List<Action<UserEditGuard&>> UndoSteps = List<Action<UserEditGuard&>>::New();
};

class VipWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> VipLevelChanged{"VipWrapper.VipLevelChanged"};
    const UserEvent<> VipActiveStateChanged{"VipWrapper.VipActiveStateChanged"};

    bool HasData() const;
    /// Returns the player's VIP level, or 0 if there is none yet.
    int32_t VipLevel() const;
    /// Returns when the bonuses of the VIP level began and when they end, or null if they aren't active now.
    Ref<VipState> ActiveState() const;
    int32_t VipPoints() const;
    /// The player gets VIP points on each day of playing. Returns how many points the next such day will bring.
    int32_t VipPointsToAddNext() const;
    /// Returns how many days in a row the player has played.
    int32_t DaysInSeries() const;
    /// True if the VIP level has risen with the last sign-in, and the player hasn't seen the message about it yet.
    bool LevelUpOnSignIn = false;

    // Bonuses of the VIP level. They are 0 or null while the bonuses aren't active.
    int32_t GetCaravanCapacityBonus() const;
    double GetFreeBoostMinutesDelta() const;
    int32_t GetRobberyCounterBonus() const;
    // The following bonuses are in percent.
    /// Returns null if the bonuses aren't active.
    Ref<Resources> GetResourcesMiningBonus() const;
    double GetAttackBonus() const;
    double GetAttackBonusOnTowers() const;
    double GetAttackBonusOnCities() const;
    double GetDefenceBonus() const;
    double GetDefenceBonusOnSector() const;
    double GetDefenceBonusOnDynamicMines() const;
    double GetSpeedBonus(bool isDynamicMine) const;
    double GetCapacityBonus() const;
    double GetMonsterSpeedBonus() const;

    void UpdateOnFullUserRefresh() override {
        VipLevelChanged.Enqueue();
        VipActiveStateChanged.Enqueue();
    }

    void SetActiveState(const Ref<VipState>& state);

    /// Adds VIP points, which can raise the VIP level. Players with a low level can't use VIP yet. Their points are
    /// only stored, and OnUserLevelUp() uses them later.
    Ref<VipUndoState> AddPoints(int32_t points);
    void UndoAddPoints(const VipUndoState& state, int32_t points);
    /// Call this when the player's own level has risen. If the new level is high enough for VIP, the stored VIP points
    /// now raise the VIP level. Otherwise, does nothing and returns null.
    Ref<VipUndoState> OnUserLevelUp();
    void OnUndoUserLevelUp(const VipUndoState& state) { UndoApplyPoints(state); }

    /// Switches on the bonuses of the VIP level for the duration of this item, or extends them by this duration.
    Ref<VipUndoState> ActivateOrProlongVipStateItem(const BlackMarketItem& activator);
    void UndoActivateOrProlongVipStateItem(const VipUndoState& state, const BlackMarketItem& activator);

private:
    Ref<const VipLevelInfo> ActiveLevel() const;
    double Bonus(double VipLevelInfo::* bonus) const;
    /// Returns the VIP data, and creates it if it is missing.
    UserVipData& Data();
    bool IsAllowed() const;
    Ref<VipUndoState> ApplyPoints();
    void UndoApplyPoints(const VipUndoState& state);
    void Open(const BlackMarketItem& activator);
    void UpdateAcceleration();
};

}
