#include "screens/dragon/DragonBattleContext.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/DragonCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/Hit.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(DragonInfoAnimationContext, Context,
    FIELD(AnimationState), FIELD(AnimationTrigger), FIELD(UnitModelId), FIELD(MissTrigger), FIELD(CriticalTrigger),
    FIELD(Damage), FIELD(Points))
VANTREL_TYPE(DragonBattleContext, RefreshableContext,
    FIELD(Health), FIELD(MaxHealth), FIELD(HealthPart), FIELD(Points), FIELD(IsKilled), FIELD(Energy),
    FIELD(BattlesExpired), FIELD(ShowPopup), FIELD(IsWaiting), FIELD(EnergyRefreshTime), FIELD(EnergyPrice),
    FIELD(PrizePoints), FIELD(OnHitTaken), METHOD(OnHit), METHOD(OnBuyEnergy), METHOD(OnGetReward))

void DragonInfoAnimationContext::SetDragonAnimationState(const UserReadGuard& user) {
    using enum DragonAnimationStates;
    AnimationState.Set(user.Dragon().IsActive() ? Attack : DragonAnimationStates::Hit);
}

void DragonInfoAnimationContext::LoadUnit(int32_t unitModelId, bool dead) {
    using enum MonsterAnimationStates;
    AnimationState.Set(dead ? InstantDeath : Idle);
    UnitModelId.Set(unitModelId);
}

/// The health of a monster if the player has no bonus. The effect `DragonPoints` gives monsters more health.
static constexpr double UsualHealth = 100;

/// Plays the animation of a hit and shows its damage. A hit without damage has missed.
void DragonInfoAnimationContext::ShowHit(double currentHp, double fullHp, const vantrel::Hit& hit) {
    using enum MonsterAnimationStates;
    if (hit.Damage == 0) return MissTrigger.Set();
    // Each animation tilts the monster's picture to a different side. Use them alternately, so that the picture moves
    // at each hit.
    const auto nextHit = AnimationState == Hit1 ? Hit2 : Hit1;
    Damage.Set(ToInt32(hit.Damage));
    Points.Set(ToInt32(hit.Points));
    AnimationState.Set(currentHp == 0 ? Death : nextHit);
    AnimationTrigger.Set();
    // The server doesn't say which hits are critical, so recognize them by their damage. A critical hit takes
    // `HitType::Critical` from a monster with the health `UsualHealth`, and proportionally more from a monster with
    // more health.
    const double criticalDamage = static_cast<double>(HitType::Critical) * fullHp / UsualHealth;
    if (std::abs(hit.Damage - criticalDamage) < 0.5) CriticalTrigger.Set();
}

/// Returns the health that the monster had before the first hit. The server sends a list of all hits that are needed to
/// kill the monster, so its health is the sum of their damage.
static double GetFullHealth(const UserDragonData& data) {
    const double health = data.MonsterHitsList ? data.MonsterHitsList.Sum(&Hit::Damage) : 0;
    return health > 0 ? health : UsualHealth;
}

void DragonBattleContext::LoadMonster(const UserReadGuard& user) {
    const auto& data = user.Dragon().Data();
    _animation->LoadUnit(data.MonsterId, !data.MonsterHitsList || data.MonsterHitsList.All(&Hit::Used));
}

void DragonBattleContext::OnEnabled() { LoadMonster(AppModel::ReadUser()); }

void DragonBattleContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Dragon().OnChanged);
    Subscriber.EnableOnNormalized(user);
    CheckRefreshing(user);
}

/// Shows the health of the monster, and the points and the energy of the dragon. The energy is the fraction of the
/// dragon's hits that are left. If there is a new monster, also loads its picture.
void DragonBattleContext::Refresh(const UserReadGuard& user) {
    const auto& dragon = user.Dragon();
    const auto& data = dragon.Data();
    const double health = dragon.GetCurrentMonsterHealth();
    Health.Set(ToInt32(health));
    const double fullHealth = GetFullHealth(data);
    MaxHealth.Set(ToInt32(fullHealth));
    HealthPart.Set(static_cast<float>(health / fullHealth));
    Points.Set(ToInt32(data.DragonPoints));
    Energy.Set(static_cast<float>(data.HitsCount) / static_cast<float>(std::max(Features()->Dragon->MaxHits, 1)));
    BattlesExpired.Set(data.TodayFightsCount >= Features()->Dragon->MaxFightsPerDay);
    EnergyPrice.Set(ToInt32(Features()->Dragon->HitsRefreshPrice));
    PrizePoints.Set(ToInt32(dragon.BattleRewardPoints()));
    const bool hasKilledChanged = IsKilled.Set(health == 0);
    const bool isNewMonster = hasKilledChanged && health > 0;  // the last monster was dead
    if (isNewMonster) LoadMonster(user);
    RefreshOnNormalized(user);
}

/// The dragon has a limited number of hits, which come back after some hours, and a limited number of fights per day.
/// Shows how long the player must wait for new hits or new fights. When the time is over, requests them from the
/// server.
void DragonBattleContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& dragon = user.Dragon();
    const bool isTired = dragon.Data().HitsCount <= 0;
    const bool isResting = isTired && (dragon.GetLeftHitsRefreshSeconds() > 0 || _refresh->IsRunning());
    IsWaiting.Set(!IsKilled && !BattlesExpired && isResting);
    ShowPopup.Set(BattlesExpired || IsKilled || IsWaiting);
    double seconds = 0;
    if (BattlesExpired)
        seconds = dragon.GetLeftBattlesRefreshSeconds();
    else if (isTired)
        seconds = dragon.GetLeftHitsRefreshSeconds();
    EnergyRefreshTime.Set(
        FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(std::max(seconds, 0.0)), DateFormatModes::ThreeValues));
    CheckRefreshing(user);
}

void DragonBattleContext::CheckRefreshing(const UserReadGuard& user) {
    if (_refresh->CanSend() && DragonHelpers::MustRequestRefresh(user, _lastFightsRequest))
        RefreshMonster();
}

void DragonBattleContext::RefreshMonster() {
    const auto cmd = New<DragonRefreshMonsterCmd>();
    cmd->IfOk([self = Ref(this)] {
        if (DragonHelpers::MustRequestRefresh(AppModel::ReadUser(), self->_lastFightsRequest)) self->_refresh->Fail();
    });
    _refresh->Send(cmd, {this, &DragonBattleContext::MarkAsDirty});
}

void DragonBattleContext::OnGetReward() { Do(New<DragonRefreshMonsterCmd>()); }

void DragonBattleContext::OnHit() {
    if (ShowPopup) return;  // the panel above the monster doesn't block taps
    OnHitTaken.Set();
    auto user = AppModel::EditUser();
    if (const auto hit = user.Dragon().TryMakeHit())
        _animation->ShowHit(user.Dragon().GetCurrentMonsterHealth(), GetFullHealth(user.Dragon().Data()), *hit);
    MarkAsDirty();
}

void DragonBattleContext::OnBuyEnergy() {
    Buy(Resources::FromGoldMoney(Features()->Dragon->HitsRefreshPrice), New<DragonBuyHitsCmd>()->BlockUi());
}

}
