#include "model/map/OccupiedUserNoteManager.h"

#include <algorithm>

#include "base/Number.h"
#include "core/ModelManager.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_MANAGER(OccupiedUserNotes, OccupiedUserNoteManager, .OnStop = &OccupiedUserNoteManager::Clear)

double OccupiedUserNoteManager::GetCollectingResourcesPerHour(int32_t level, double factor) {
    const double limit = Features()->Occupation->MaximumCollectedResourcesPerHour;
    return std::min(limit, 5.0 * level + 100) * factor;
}

double OccupiedUserNoteManager::GetCollectingFactor(DateTime lastVisitTime) {
    const double days = (AppModel::ServerTime().UtcNow() - lastVisitTime).TotalDays();
    // The occupant collects less if the owner of the base has stopped playing. The factor is 1 in the first 3 days
    // after the owner's last visit. After 3 days it is 0.75, after 4 days 0.5, and after 5 or more days 0.25.
    constexpr double FullFactorDays = 3, LossPerDay = 0.25, MaxLossDays = 3;
    if (days < FullFactorDays) return 1;
    return 1 - LossPerDay * std::min(MaxLossDays, days - (FullFactorDays - 1));
}

double OccupiedUserNoteManager::GetRobberyValue(const OccupiedUserNote& note) {
    if (!note.LastVisitDate) return 0;
    return RoundDown(GetCollectingResourcesPerHour(note.Level, GetCollectingFactor(*note.LastVisitDate)));
}

}
