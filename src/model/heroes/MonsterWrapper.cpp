/*
 * Keeps the player's energy and monsters, which share one record in the game data. The record can
 * be missing: then the getters report zero energy and no monsters, and only SetEnergyPoints()
 * creates it. ProcessEnergyMining() adds energy for elapsed time to an existing record.
 */
#include "model/heroes/MonsterWrapper.h"

#include <algorithm>

#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

double MonsterWrapper::EnergyPoints() const {
    const auto& data = GameData().MonstersData;
    return data ? data->EnergyPoints : 0;
}

CachedList<UserMonster, int64_t> MonsterWrapper::Get() const {
    const auto& data = GameData().MonstersData;
    // The empty fallback list isn't stored in the game data.
    return data && data->Monsters ? data->Monsters : CachedList<UserMonster, int64_t>::New();
}

TimeSpan MonsterWrapper::GetMovingTime() const {
    const double minutes = Features()->Unit->MinutesMovingToMonster;
    // The bonus is a percentage taken off the time: with 10 minutes and a bonus of 20, (100 - 20)
    // * 10 / 100 gives 8 minutes.
    return TimeSpan::FromMinutes((100 - Owner().Vip().GetMonsterSpeedBonus()) * minutes / 100);
}

// Neither applies the limit nor raises OnChanged, so callers must do both where needed.
void MonsterWrapper::SetEnergyPoints(double points) {
    auto& data = GameData().MonstersData;
    if (!data) data = New<UserMonstersData>();
    data->EnergyPoints = points;
}

void MonsterWrapper::ProcessEnergyMining(double hours, DateTime time) {
    const auto& data = GameData().MonstersData;
    const auto configuration = StaticData::Current()->MonsterData;
    if (!data || !configuration || !Features()->Generals->Enabled) return;
    const double maxEnergy = configuration->MaxEnergyPoints;
    // Energy above the limit stays as it is, and a full player isn't notified again.
    if (data->EnergyPoints >= maxEnergy) return;
    data->EnergyPoints = std::min(data->EnergyPoints + configuration->EnergyPerHour * hours, maxEnergy);
    // The exact comparison works because std::min returns `maxEnergy` itself once the limit is
    // reached.
    if (data->EnergyPoints == maxEnergy)
        Owner().Notifications().Enqueue(New<GeneralEnergyRestoredNotification>(), time);
}

}
