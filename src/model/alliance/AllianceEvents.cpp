// Events of the alliance that change the player's state over time.

#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpNotifications.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

/// The alliance's bonuses change over time, and they affect the player's resources. So the client computes the
/// resources step by step, from one change of the bonuses to the next. Returns the event for the next change, or null
/// if there is none until `time`. `history` contains all changes, oldest first. `processedDate` is the member of the
/// player's data that stores the date of the last processed change. The event updates this date, so that the next call
/// finds the next change.
template <class Item>
static Ref<INEvent> GetNextEntryEvent(UserEditGuard& user, const List<Ref<Item>>& history, DateTime Item::*date,
                                      std::optional<DateTime> UserAllianceData::*processedDate, DateTime time) {
    const auto& data = user.RawGameData()->AllianceData;
    if (!data) return nullptr;
    const auto lastDate = (*data).*processedDate;
    const auto nextEntry = history.FirstOrDefault(
        [&](const auto& entry) { return (*entry).*date <= time && (!lastDate || (*entry).*date > *lastDate); });
    if (!nextEntry) return nullptr;
    const DateTime entryDate = (*nextEntry).*date;
    return New<WrappedUserEvent>(entryDate, nextEntry, [=](UserEditGuard&) { (*data).*processedDate = entryDate; });
}

Ref<INEvent> EventSources::AllianceCity(UserEditGuard& user, DateTime time) {
    if (!Features()->AllianceCitiesEnabled) return nullptr;
    return GetNextEntryEvent(user, user.Alliance().City().Technology().LevelsHistory(),
                             &EffectiveTechnologyLevelHistoryItem::Date, &UserAllianceData::LastHistoryProcessedDate,
                             time);
}

Ref<INEvent> EventSources::AllianceTactics(UserEditGuard& user, DateTime time) {
    return GetNextEntryEvent(user, user.Alliance().Tactics().NormalizeHistory(time), &HistoryItem::Time,
                             &UserAllianceData::LastAllianceHistoryProcessedDate, time);
}

namespace {

/// Returns true if a request for help must end now, because it has expired or because all requested resources have
/// arrived (`ResourcesConfirmed`). Returns false if the request is already completed.
bool IsOver(const UserAllianceHelpRequest& request, DateTime time) {
    if (request.State >= AllianceHelpRequestState::Completed) return false;
    if (request.ValidTill && *request.ValidTill <= time) return true;
    const auto& resources = request.ResourcesInfo;
    return request.TypeId == AllianceHelpRequestTypeId::Resources && resources && resources->ResourcesConfirmed &&
           resources->ResourcesRequested &&
           resources->ResourcesConfirmed->GreaterOrEquals(*resources->ResourcesRequested);
}

/// Ends the player's requests for help that have expired or are fulfilled.
class NEventAllianceHelpProcessExpiredUserRequests : public NEvent {
public:
    using NEvent::NEvent;

protected:
    /// Ends the player's requests for help that have expired or are fulfilled. A request for an attack is only marked
    /// as completed, and stays in the list until the player closes it. All other requests are removed from the list.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto requests = user.Alliance().Help().GetUserRequests();
        for (const auto& request : requests.Clone()) {
            if (!IsOver(*request, Time())) continue;
            switch (request->TypeId) {
            case AllianceHelpRequestTypeId::AttackSector:
            case AllianceHelpRequestTypeId::AttackTower:
            case AllianceHelpRequestTypeId::AttackAllianceCity:
                request->State = AllianceHelpRequestState::Completed;  // stays in the list until the player closes it
                break;
            default: requests.Remove(request);
            }
        }
        user.Alliance().Help().OnChanged.Enqueue();
        user.Notifications().Enqueue(New<AllianceHelpUserRequestExpiredNotification>(), Time());
    }
};

}

Ref<INEvent> EventSources::AllianceHelp(UserEditGuard& user, DateTime time) {
    const auto requests = user.Alliance().Help().GetUserRequests();
    const auto isOver = [&](const auto& request) { return IsOver(*request, time); };
    if (!requests || !requests.Any(isOver)) return nullptr;
    return New<NEventAllianceHelpProcessExpiredUserRequests>(time, nullptr, requests.Count(isOver));
}

}
