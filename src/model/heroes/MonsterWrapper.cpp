#include "model/heroes/MonsterWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/UserMonstersData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"

namespace vantrel {

void MonsterWrapper::ProcessEnergyMining(double hours, DateTime time) {
    const auto& data = GameData().MonstersData;
    const auto configuration = StaticData::Current()->MonsterData;
    if (!data || !configuration || !AppModel::Settings().Features()->Generals->Enabled) return;
    const double max = configuration->MaxEnergyPoints;
    if (data->EnergyPoints >= max) return;
    data->EnergyPoints = std::min(data->EnergyPoints + configuration->EnergyPerHour * hours, max);
    if (data->EnergyPoints == max) Owner().Notifications->Enqueue(New<GeneralEnergyRestoredNotification>(), time);
}

}
