#pragma once

#include "base/DateTime.h"
#include "net/QuietRequest.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Hit;

/// How the dragon and his monster move.
class DragonInfoAnimationContext : public SimpleContext {
    VANTREL_OBJECT(DragonInfoAnimationContext)
    VANTREL_NESTED_ENUM(DragonAnimationStates, int32_t, Idle = 0, Attack = 1, Hit = 2)
    VANTREL_NESTED_ENUM(MonsterAnimationStates, int32_t,
        Idle = 0, Attack1 = 1, Attack2 = 2, Hit1 = 3, Hit2 = 4, Death = 5, InstantDeath = 6)

    /// Of the dragon while he is shown, else of the monster.
    IntProperty AnimationState;
    TriggerProperty AnimationTrigger;
    IntProperty UnitModelId{-1};
    TriggerProperty MissTrigger, CriticalTrigger;
    // Of the last hit.
    IntProperty Damage, Points;

    void SetDragonAnimationState(const UserReadGuard& user);
    void LoadUnit(int32_t unitModelId, bool dead);
    void ShowHit(double currentHp, double fullHp, const Hit& hit);
};

/// The dragon against a monster: each tap is a hit, until he is tired or the monster is dead.
class DragonBattleContext : public RefreshableContext {
    VANTREL_OBJECT(DragonBattleContext)
    DragonBattleContext() = default;
    explicit DragonBattleContext(const Ref<DragonInfoAnimationContext>& animation) : _animation(animation) {}

    IntProperty Health, MaxHealth;
    FloatProperty HealthPart;
    IntProperty Points;
    BoolProperty IsKilled;
    /// The part of his hits that is left.
    FloatProperty Energy;
    /// No more today.
    BoolProperty BattlesExpired;
    /// Something covers the monster: the way on.
    BoolProperty ShowPopup;
    BoolProperty IsWaiting;
    StringProperty EnergyRefreshTime;
    IntProperty EnergyPrice, PrizePoints;
    TriggerProperty OnHitTaken;

    void OnHit();
    void OnBuyEnergy();
    void OnGetReward();

    /// Asks the server for new fights and new hits when it is time.
    void CheckRefreshing(const UserReadGuard& user);

protected:
    void OnEnabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void RefreshMonster();
    void LoadMonster(const UserReadGuard& user);

    const Ref<DragonInfoAnimationContext> _animation;
    DateTime _currentDate;
    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), TimeSpan(30 * TimeSpan::TicksPerSecond));
};

}
