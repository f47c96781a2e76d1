#pragma once

#include <atomic>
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

/// Data to undo the side effects of a change of the VIP level or its time.
class VipUndoState : public Object {
public:
    bool VipStateActivated = false;  // true if the change activated the VIP level
    DateTime PrevLastDateVipActivatorUsed;
    std::optional<DateTime> PrevNextAvailableRobberyDate;
    List<Action<UserEditGuard&>> UndoSteps = List<Action<UserEditGuard&>>::New();
};

class VipWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> VipLevelChanged{"VipWrapper.VipLevelChanged"};
    const UserEvent<> VipActiveStateChanged{"VipWrapper.VipActiveStateChanged"};

    bool HasData() const;
    /// Returns the player's VIP level, or 0 if there is none yet.
    int32_t VipLevel() const;
    /// Returns the time in which the VIP level is active, or null if it isn't active.
    Ref<VipState> ActiveState() const;
    int32_t VipPoints() const;
    /// Returns the points that the player gets on the next day of playing.
    int32_t VipPointsToAddNext() const;
    /// Returns how many days in a row the player has played.
    int32_t DaysInSerie() const;
    /// True if the level rose with the sign-in and the player hasn't been notified yet.
    std::atomic<bool> LevelUpOnSignIn = false;

    // Bonuses of the VIP level. They are 0 or null if the level isn't active.
    int32_t GetCaravanCapacityBonus() const;
    double GetFreeBoostMinutesDelta() const;
    int32_t GetRobberyCounterBonus() const;
    // The following bonuses are in percent.
    /// Returns null if the VIP level isn't active.
    Ref<Resources> GetResourcesMiningBonus() const;
    double GetAttackBonus() const;
    double GetAttackBonusOnTowers() const;
    double GetAttackBonusOnCities() const;
    double GetDeffenseBonus() const;
    double GetDefenceBonusOnSector() const;
    double GetDefenceBonusOnDynamicMines() const;
    double GetSpeedBonus(bool isDynamicMine) const;
    double GetCapacityBonus() const;
    double GetMonsterSpeedBonus() const;

private:
    Ref<const VipLevelInfo> ActiveLevel() const;
    double Bonus(double VipLevelInfo::* bonus) const;
};

class VipWrapper : public VipWrapperReadOnly {
public:
    using VipWrapperReadOnly::VipWrapperReadOnly;

    void UpdateOnFullUserRefresh() override {
        VipLevelChanged.Enqueue();
        VipActiveStateChanged.Enqueue();
    }

    void SetActiveState(const Ref<VipState>& state);

    /// Adds VIP points. While the player's own level is too low for VIP, the points are only collected, and
    /// OnUserLevelUp() applies them later.
    Ref<VipUndoState> AddPoints(int32_t points);
    void UndoAddPoints(const VipUndoState& state, int32_t points);
    /// Call this when the player has reached a new level. Returns null if the level is too low for VIP.
    Ref<VipUndoState> OnUserLevelUp();
    void OnUndoUserLevelUp(const VipUndoState& state) { UndoApplyPoints(state); }

    /// Activates the VIP level, or extends its time.
    Ref<VipUndoState> ActivateOrProlongVipStateItem(const BlackMarketItem& activator);
    void UndoActivateOrProlongVipStateItem(const VipUndoState& state, const BlackMarketItem& activator);

private:
    /// Returns the VIP data, and creates it if it is missing.
    UserVipData& Data() const;
    bool IsAllowed() const;
    Ref<VipUndoState> ApplyPoints();
    void UndoApplyPoints(const VipUndoState& state);
    void Open(const BlackMarketItem& activator);
    void UpdateAcceleration() const;
};

}
