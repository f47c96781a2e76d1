// Events on the world map that happen without an action of the player.

#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/StaticData.h"
#include "model/map/OccupationWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserOccupationData.h"
#include "model/map/UserWorldData.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

namespace {

/// A unit has reached its target or has come home.
class NEventUnitArrived : public NEventOf<Unit> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        if (const auto notification = user.Notifications().GetUnitArrivedNotification(Subject))
            user.Notifications().Enqueue(notification, Time());
        user.Units().Arrive(Subject);
        user.Units().OnUnitStateChanged.Enqueue(Subject);
    }
};

// The number of robberies, missile strikes and joint attacks is limited. After some time, the player can start another
// one.

class NEventRobberyAvailable : public NEvent {
public:
    using NEvent::NEvent;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override { user.Units().IncRobberyCounter(/*isUndo=*/false); }
};

class NEventMissileStrikeAvailable : public NEvent {
public:
    using NEvent::NEvent;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override { user.Units().IncMissileStrikeCounter(); }
};

class NEventCooperativeAttackAvaliable : public NEvent {
public:
    using NEvent::NEvent;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        user.Alliance().CooperativeAttack().IncAttackCounter(true);
        user.Alliance().CooperativeAttack().OnChanged.Enqueue();
    }
};

/// Happens some time after the start of an occupation: the occupant begins to get resources from the occupied player.
class NEventOccupationStartCollection : public NEventOf<UserOccupationInfo> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        Subject->State = OccupationState::Collecting;
        user.Occupation().OnUserOccupationStateChanged.Enqueue(Subject);
    }
};

}

/// Replaces the event in `next` by one at `dueTime` if this is earlier. `time` is the time of the event in `next`, or
/// the end of the search if `next` is null. `count` must change with each event, like the number of available
/// robberies. Otherwise, the client takes the new event for a repetition and skips it.
template <class Event>
static void TakeIfNext(Ref<INEvent>& next, DateTime& time, const std::optional<DateTime>& dueTime, int32_t count) {
    if (!dueTime || *dueTime > time || (next && *dueTime == time)) return;
    time = *dueTime;
    next = New<Event>(time, nullptr, count);
}

/// Returns the next event on the map that happens at `time` or earlier, or null if there is none. A unit can arrive, or
/// the player can start one more robbery, missile strike or joint attack.
Ref<INEvent> EventSources::World(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->WorldData;
    if (!data) return nullptr;
    Ref<INEvent> next;
    if (const auto unit = data->GetNextArrivedUnit(user, time)) next = New<NEventUnitArrived>(unit, time);
    TakeIfNext<NEventRobberyAvailable>(next, time, data->NextAvailableRobberyDate, data->RobberyCounter);
    TakeIfNext<NEventMissileStrikeAvailable>(next, time, data->NextAvailableMissileStrikeDate,
                                             data->MissileStrikesCounter);
    if (const auto& attacks = data->CooperativeAttackData; attacks && StaticData::Current()->CooperativeAttackData)
        TakeIfNext<NEventCooperativeAttackAvaliable>(next, time, attacks->NextAvaliableAttackDate,
                                                     attacks->AttacksAvaliable);
    return next;
}

/// Returns the event that lets the occupant of a base collect resources there, or null if none is due before `time`.
/// The collection can begin only some time after the start of the occupation. The base can be that of another player,
/// or this player's own base.
Ref<INEvent> EventSources::Occupation(UserEditGuard& user, DateTime time) {
    const auto settings = Features()->Occupation;
    const auto& data = user.RawGameData()->OccupationData;
    if (!data || !settings->Enabled) return nullptr;
    user.Occupation().RefreshCollected();  // updates how much the occupants can collect
    // Choose the occupation that starts first. FindNextDueAndTime() can't be used here, because it returns the last
    // occupation if several start at the same time.
    Ref<UserOccupationInfo> next;
    const auto chooseIfEarlier = [&](const Ref<UserOccupationInfo>& info) {
        if (!info || info->State != OccupationState::CollectionDelay) return;
        const DateTime start = info->OccupationStartTime.AddHours(settings->CollectionStartDelayHours);
        // Dropped events are ignored, because they have failed before.
        if (start >= time || user.Normalization().IsDropped(info.Get())) return;
        next = info;
        time = start;
    };
    chooseIfEarlier(data->OwnOccupationInfo);
    for (const auto& info : user.Occupation().UserOccupationInfos()) chooseIfEarlier(info);
    return next ? New<NEventOccupationStartCollection>(next, time) : nullptr;
}

}
