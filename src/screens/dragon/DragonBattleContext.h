#pragma once

#include "base/DateTime.h"
#include "net/QuietRequest.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Hit;

/// Controls the animations of the dragon and the monster.
class DragonInfoAnimationContext : public Context {
    VANTREL_OBJECT(DragonInfoAnimationContext)
    VANTREL_NESTED_ENUM(DragonAnimationStates, int32_t, Idle = 0, Attack = 1, Hit = 2)
    VANTREL_NESTED_ENUM(MonsterAnimationStates, int32_t,
        Idle = 0, Attack1 = 1, Attack2 = 2, Hit1 = 3, Hit2 = 4, Death = 5, InstantDeath = 6)

    /// One of the `DragonAnimationStates` while the screen shows the dragon, or one of the `MonsterAnimationStates`
    /// while it shows the monster.
    IntProperty AnimationState;
    TriggerProperty AnimationTrigger;
    IntProperty UnitModelId{-1};
    TriggerProperty MissTrigger, CriticalTrigger;
    // The damage of the last hit, and the dragon points that the player has received for this hit.
    IntProperty Damage, Points;

    void SetDragonAnimationState(const UserReadGuard& user);
    void LoadUnit(int32_t unitModelId, bool dead);
    void ShowHit(double currentHp, double fullHp, const Hit& hit);
};

/// The tab where the dragon fights a monster. Each tap is a hit. The fight ends when the dragon has no hits left or the
/// monster is dead.
class DragonBattleContext : public RefreshableContext {
    VANTREL_OBJECT(DragonBattleContext)
    DragonBattleContext() = default;
    explicit DragonBattleContext(const Ref<DragonInfoAnimationContext>& animation) : _animation(animation) {}

    IntProperty Health, MaxHealth;
    FloatProperty HealthPart;
    IntProperty Points;
    BoolProperty IsKilled;
    /// The fraction of hits that are left, from 0 to 1.
    FloatProperty Energy;
    /// True if no more fights are possible today.
    BoolProperty BattlesExpired;
    /// True if a panel covers the monster. It offers the reward, or shows how long the player must wait.
    BoolProperty ShowPopup;
    BoolProperty IsWaiting;
    StringProperty EnergyRefreshTime;
    IntProperty EnergyPrice, PrizePoints;
    TriggerProperty OnHitTaken;

    void OnHit();
    void OnBuyEnergy();
    void OnGetReward();

    /// Requests new fights and hits from the server when they are due.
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
    DateTime _lastFightsRequest;
    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), TimeSpan(30 * TimeSpan::TicksPerSecond));
};

}
