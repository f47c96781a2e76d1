#include "model/heroes/DragonWrapper.h"

#include <utility>

#include "base/Clone.h"
#include "core/AppModel.h"
#include "model/commands/RequestField.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/Hit.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(DragonWrapper, DragonData)

bool DragonWrapper::HasData() const { return GameData().DragonData != nullptr; }

const UserDragonData& DragonWrapper::Data() const {
    static const auto& none = *new Ref<const UserDragonData>(New<UserDragonData>());
    return HasData() ? *GameData().DragonData : *none;
}

/// A new dragon can fight at once, and has its first monster.
UserDragonData& DragonWrapper::Edit() {
    auto& data = GameData().DragonData;
    if (!data) {
        const auto settings = Features()->Dragon;
        data = New<UserDragonData>();
        data->MaxActiveAbilities = 1;
        data->HitsCount = settings->MaxHits;
        data->MonsterHitsList = Clone(settings->FirstFightHitListTemplate);
        data->MonsterMaxHealth = settings->MonsterMaxHealth;
    }
    if (!data->Resources) data->Resources = New<DragonResources>();
    if (!data->Abilities) data->Abilities = List<Ref<Ability>>::New();
    return *data;
}

bool DragonWrapper::IsEnough(const DragonResources& price) const {
    return Data().Resources && Data().Resources->CanSubtract(price);
}

bool DragonWrapper::IsEnough(const AbilityImprovementPrice& price) const {
    return HasData() && price.DragonPoints <= Data().DragonPoints &&
           (!price.DragonResources || IsEnough(*price.DragonResources)) &&
           (!price.Resources || Owner().Resources().IsEnough(price.Resources));
}

/// Subtracts the price of an ability from the player's resources if `sign` is -1. Gives the price back if `sign` is 1,
/// for example when the research is cancelled.
void DragonWrapper::ChangeResources(const AbilityImprovementPrice& price, int32_t sign) {
    auto& data = Edit();
    data.DragonPoints += sign * price.DragonPoints;
    if (price.DragonResources) data.Resources->Change(*price.DragonResources, sign);
    if (!price.Resources) return;
    if (sign > 0)
        Owner().Resources().Add(*price.Resources);
    else
        Owner().Resources().Subtract(*price.Resources);
}

TimeSpan DragonWrapper::Accelerate(TimeSpan time, EffectTypeId typeId) const {
    return TimeSpan(ConstructionData::GetConstructionTicks3(time.Ticks(), Owner().Effect().GetPowerEffect(typeId)));
}

// The fight against a monster.

double DragonWrapper::GetCurrentMonsterHealth() const {
    const auto& hits = Data().MonsterHitsList;
    return hits ? hits.Sum([](const auto& hit) { return hit->Used ? 0 : hit->Damage; }) : 0;
}

double DragonWrapper::BattleRewardPoints() const {
    return Data().MonsterMaxHealth * Features()->Dragon->MonsterLastHitPowerFactor;
}

bool DragonWrapper::HasBattle() const {
    return Data().TodayFightsCount < Features()->Dragon->MaxFightsPerDay && Data().HitsCount > 0;
}

TimeSpan DragonWrapper::GetHitsRefreshPeriod() const {
    return Accelerate(TimeSpan::FromHours(Features()->Dragon->HitsRefreshTimeInHours),
                      EffectTypeId::DragonHitRefreshTime);
}

double DragonWrapper::GetLeftHitsRefreshSeconds() const {
    const auto& time = Data().HitsRefreshTime;
    return time ? (*time - GameData().NormalizationTime).TotalSeconds() : 0;
}

double DragonWrapper::GetLeftBattlesRefreshSeconds() const {
    return (AppModel::ServerTime().UtcNow().Date().AddDays(1) - GameData().NormalizationTime).TotalSeconds();
}

/// Effects can shorten the time that the dragon must wait for new hits. Call this after such an effect has begun or
/// ended at `time`. Changes the time when the dragon gets the new hits.
void DragonWrapper::UpdateHitsRefreshTime(DateTime time) {
    const auto& data = GameData().DragonData;
    if (!data || !Features()->Dragon->Enabled) return;
    const double oldAcceleration = data->RefreshHitsAcceleration;
    data->RefreshHitsAcceleration = Owner().Effect().GetPowerEffect(EffectTypeId::DragonHitRefreshTime);
    if (data->RefreshHitsAcceleration != oldAcceleration && data->HitsRefreshTime)
        data->HitsRefreshTime = ConstructionData::GetCorrectedFinishTime(*data->HitsRefreshTime, oldAcceleration,
                                                                         data->RefreshHitsAcceleration, time);
}

/// Uses the dragon's next hit against the monster and gives the player the points for it. The server has prepared the
/// damage and the points of each hit. Returns the hit, or null if the dragon has no hits left or the monster is dead.
Ref<Hit> DragonWrapper::MakeHit() {
    const auto& data = GameData().DragonData;
    if (!data || data->HitsCount < 1 || !data->MonsterHitsList) return nullptr;
    auto hit = data->MonsterHitsList.FirstOrDefault([](const auto& each) { return !each->Used; });
    if (!hit) return nullptr;  // the monster is dead
    hit->Used = true;
    --data->HitsCount;
    data->DragonPoints += hit->Points;
    Owner().GlobalEvents().DragonMonsterHit(hit->Points);
    return hit;
}

Ref<Hit> DragonWrapper::TryMakeHit() {
    auto hit = MakeHit();
    if (hit) ++_hitsMade;
    return hit;
}

std::optional<int32_t> DragonWrapper::PurgeHits() {
    const int32_t made = std::exchange(_hitsMade, 0);
    return made ? std::optional(made) : std::nullopt;
}

void DragonWrapper::ApplyHits() {
    for (int32_t i = 0; i < _hitsMade; ++i) MakeHit();
}

VANTREL_REQUEST_FIELD(DragonHitsMade,
    .Purge = [](UserEditGuard& user) { return user.Dragon().PurgeHits(); },
    .Undo = [](UserEditGuard& user, const std::optional<int32_t>& hits) { user.Dragon().UndoPurgeHits(*hits); },
    .UndoOnNewState = [](UserEditGuard& user, const std::optional<int32_t>& hits) {
        for (int32_t i = 0; i < *hits; ++i) user.Dragon().TryMakeHit();
    },
    .Apply = [](UserEditGuard& user) { user.Dragon().ApplyHits(); })

}
