// Events on the world map that happen without an action of the player.

#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/map/OccupationWrapper.h"
#include "model/map/UserOccupationData.h"
#include "model/map/UserWorldData.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/ResourcesLostNotification.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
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
        const auto room = user.Resources().GetRoom();
        const auto before = user.Resources().Raw()->Clone();
        user.Units().Arrive(Subject);
        if (room) ReportLoss(user, *before->Add(*room));
        user.Units().OnUnitStateChanged.Enqueue(Subject);
    }

private:
    /// The unit may have brought more than fits into the stores. The next normalization removes the rest.
    void ReportLoss(UserEditGuard& user, const Resources& limit) const {
        const auto lost = Resources::Subtract(*user.Resources().Raw(), limit)->ThresholdMin(*Resources::Empty());
        if (lost->GreaterAny(0)) user.Notifications().Enqueue(New<ResourcesLostNotification>(lost));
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

class NEventCooperativeAttackAvailable : public NEvent {
public:
    using NEvent::NEvent;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        user.Alliance().CooperativeAttack().IncAttackCounter(/*updateNextAttackDate=*/true);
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

/// Call this for several possible events to find the earliest one. `next` is the earliest event so far, and `time` is
/// its time. If `dueTime` is earlier, `next` becomes a new event at `dueTime`. While `next` is null, `time` is the
/// latest time that is allowed.
///
/// `count` is the number that the event raises, for example the number of available robberies. The client skips an
/// event as a repetition if its time and `count` are equal to those of an event that has already happened.
template <class Event>
static void TakeIfNext(Ref<INEvent>& next, DateTime& time, const std::optional<DateTime>& dueTime, int32_t count) {
    if (!dueTime || *dueTime > time || (next && *dueTime == time)) return;
    time = *dueTime;
    next = New<Event>(time, nullptr, count);
}

/// Returns the next event on the map that happens at `time` or earlier, or null if there is none. Either one of the
/// player's units arrives, or one more robbery, missile strike or joint attack becomes available.
Ref<INEvent> EventSources::World(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->WorldData;
    if (!data) return nullptr;
    Ref<INEvent> next;
    // Each of these calls sets `time` to the time of the event that it finds, so the next call only finds earlier
    // events.
    if (const auto unit = data->GetNextArrivedUnit(user, time)) next = New<NEventUnitArrived>(unit, time);
    TakeIfNext<NEventRobberyAvailable>(next, time, data->NextAvailableRobberyDate, data->RobberyCounter);
    TakeIfNext<NEventMissileStrikeAvailable>(next, time, data->NextAvailableMissileStrikeDate,
                                             data->MissileStrikesCounter);
    if (const auto& attacks = data->CooperativeAttackData; attacks && StaticData::Current()->CooperativeAttackData)
        TakeIfNext<NEventCooperativeAttackAvailable>(next, time, attacks->NextAvailableAttackDate,
                                                     attacks->AttacksAvailable);
    return next;
}

/// A player who occupies another player's base gets resources from it, but only after a delay of some hours. Returns
/// the event that ends the next delay, or null if no delay ends before `time`. The event can be about a base that this
/// player occupies, or about this player's own base.
Ref<INEvent> EventSources::Occupation(UserEditGuard& user, DateTime time) {
    const auto settings = Features()->Occupation;
    const auto& data = user.RawGameData()->OccupationData;
    if (!data || !settings->Enabled) return nullptr;
    user.Occupation().RefreshCollected();  // what the player can collect grows with time
    // Choose the occupation whose delay ends first. If several delays end at the same time, choose the first of these
    // occupations. FindNextDueAndTime() can't be used here, because it would return the last one.
    Ref<UserOccupationInfo> next;
    const auto chooseIfEarlier = [&](const Ref<UserOccupationInfo>& info) {
        if (!info || info->State != OccupationState::CollectionDelay) return;
        const DateTime start = info->OccupationStartTime.AddHours(settings->CollectionStartDelayHours);
        // If the event of an occupation has failed before (`IsDropped`), it would fail again, so ignore it.
        if (start >= time || user.Normalization().IsDropped(info.Get())) return;
        next = info;
        time = start;
    };
    chooseIfEarlier(data->OwnOccupationInfo);
    for (const auto& info : user.Occupation().UserOccupationInfos()) chooseIfEarlier(info);
    return next ? New<NEventOccupationStartCollection>(next, time) : nullptr;
}

}
