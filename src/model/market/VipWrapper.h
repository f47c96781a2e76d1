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

/// What a change of the VIP level or its time did beside that, to take it back.
class VipUndoState : public Object {
public:
    bool VipStateActivated = false;  // it opened the time in which the level counts
    DateTime PrevLastDateVipActivatorUsed;
    std::optional<DateTime> PrevNextAvailableRobberyDate;
    List<Action<UserEditGuard&>> AppliedItems = List<Action<UserEditGuard&>>::New();
};

class VipWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> VipLevelChanged{"VipWrapper.VipLevelChanged"};
    const UserEvent<> VipActiveStateChanged{"VipWrapper.VipActiveStateChanged"};

    bool HasData() const;
    /// 0 before the first one.
    int32_t VipLevel() const;
    /// The time in which the level counts; null when it doesn't.
    Ref<VipState> ActiveState() const;
    int32_t VipPoints() const;
    /// With the next daily entry.
    int32_t VipPointsToAddNext() const;
    /// How many the player has entered the game in a row.
    int32_t DaysInSerie() const;
    /// The level rose with the sign-in, and the player wasn't told yet.
    std::atomic<bool> LevelUpOnSignIn = false;

    // Nothing without an active VIP state.
    int32_t GetCaravanCapacityBonus() const;
    double GetFreeBoostMinutesDelta() const;
    int32_t GetRobberyCounterBonus() const;
    // In percent.
    /// Null for nothing.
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

    /// They count for the VIP level as soon as the player's own level allows that.
    Ref<VipUndoState> AddPoints(int32_t points);
    void UndoAddPoints(const VipUndoState& state, int32_t points);
    /// Null when VIP isn't for such low levels.
    Ref<VipUndoState> OnUserLevelUp();
    void OnUndoUserLevelUp(const VipUndoState& state) { UndoApplyPoints(state); }

    /// Opens the time in which the level counts, or makes it longer.
    Ref<VipUndoState> ActivateOrProlongVipStateItem(const BlackMarketItem& activator);
    void UndoActivateOrProlongVipStateItem(const VipUndoState& state, const BlackMarketItem& activator);

private:
    /// Made when there is none.
    UserVipData& Data() const;
    bool IsAllowed() const;
    Ref<VipUndoState> ApplyPoints();
    void UndoApplyPoints(const VipUndoState& state);
    void Open(const BlackMarketItem& activator);
    void UpdateAcceleration() const;
};

}
