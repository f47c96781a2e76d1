#include "model/quests/TriggerManager.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constinit Logger Log("SendTriggerEventsCmd");

VANTREL_TYPE(TriggerEvent, Object,
    FIELD(UserId, "u"),
    FIELD(EventType, "e"),
    FIELD(WorkersCount, "w"),
    FIELD(GoldMoney, "g"))

VANTREL_TYPE(SendTriggerEventsInput, Object,
    FIELD(Events, "l"))

static constexpr TimeSpan MinTimeBetweenReports = TimeSpan(TimeSpan::TicksPerMinute);

SendTriggerEventsCmd::SendTriggerEventsCmd(const List<Ref<TriggerEvent>>& events)
    : GameCmd("NotifyAboutClientEvent",
              MakeInput<SendTriggerEventsInput>([&](auto& input) { input.Events = events; })) {}

void SendTriggerEventsCmd::OnOk() {
    const auto types =
        Request()->Dto->Events.Select([](const auto& event) { return vantrel::ToString(event->EventType); });
    Log.InfoFormat("SendTriggerEventToServer - [OK]. Event types sent - {0}", String::Join(" ", types));
}

void TriggerManager::Add(TriggerEventType type, std::optional<int32_t> workersCount, std::optional<double> goldMoney) {
    const auto event = New<TriggerEvent>(AppModel::UserId(), type, workersCount, goldMoney);
    const MonitorLock lock(_lock);
    _events.Add(event);
}

void TriggerManager::NoPurchaseBankVisit() {
    const auto user = AppModel::ReadUser();
    Add(TriggerEventType::NoPurchasesBankVisit, user.Workers().AvailableWorkersCount(),
        user.Resources().Raw()->GoldMoney);
}
void TriggerManager::NotEnoughConstructionWorkers() {
    const auto user = AppModel::ReadUser();
    Add(TriggerEventType::OutOfWorkers, user.Workers().AvailableWorkersCount());
}

/// Each type of event is sent at most once a minute. If an event of the same type was sent less than a minute ago, the
/// new event stays in the list until a later call.
void TriggerManager::SendEvents() {
    if (!_request->CanSend()) return;
    const DateTime now = AppModel::ServerTime().UtcNow();
    List<Ref<TriggerEvent>> dueEvents;
    {  // release the lock before the request is sent
        const MonitorLock lock(_lock);
        const auto isDue = [&](const Ref<TriggerEvent>& event) {
            const auto* lastSent = _lastSentByEventType.Find(event->EventType);
            return !lastSent || *lastSent + MinTimeBetweenReports < now;
        };
        dueEvents = _events.Where(isDue);
        if (dueEvents.IsNullOrEmpty()) return;
        _events.RemoveAll(isDue);
        for (const auto& event : dueEvents) _lastSentByEventType.Set(event->EventType, now);
    }
    // The callbacks of this command don't need the main thread.
    _request->Send(New<SendTriggerEventsCmd>(dueEvents)->SwitchNotifierToSyncMode());
}

void TriggerManager::Clear() {
    const MonitorLock lock(_lock);
    _events.Clear();
    _lastSentByEventType.Clear();
}

}
