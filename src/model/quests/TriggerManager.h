#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "model/quests/TriggerEventType.h"
#include "net/QuietRequest.h"
#include "services/game/GameCmd.h"
#include "system/Monitor.h"

namespace vantrel {

class TriggerEvent : public Object {
    VANTREL_OBJECT(TriggerEvent)
    int64_t UserId = 0;
    TriggerEventType EventType{};
    std::optional<int32_t> WorkersCount;
    std::optional<double> GoldMoney;

    TriggerEvent() = default;
    TriggerEvent(int64_t userId, TriggerEventType type, std::optional<int32_t> workersCount,
                 std::optional<double> goldMoney) noexcept
        : UserId(userId), EventType(type), WorkersCount(workersCount), GoldMoney(goldMoney) {}
};

class SendTriggerEventsInput : public Object {
    VANTREL_OBJECT(SendTriggerEventsInput)
    List<Ref<TriggerEvent>> Events;
};
class SendTriggerEventsCmd : public GameCmd<SendTriggerEventsCmd, SendTriggerEventsInput, Void> {
public:
    explicit SendTriggerEventsCmd(const List<Ref<TriggerEvent>>& events);

protected:
    void OnOk() override;
};

/// Reports moments at which an offer could interest the player, for example a visit to the bank without a purchase. The
/// server can then add an offer to the player's state. Each type of event is reported at most once a minute.
class TriggerManager : public Object {
public:
    void NoPurchaseBankVisit();
    void BattleReportsVisit() { Add(TriggerEventType::BattleReportOpened); }
    void TechTreeOpened() { Add(TriggerEventType::TechTreeOpened); }
    void SkillTreeOpened() { Add(TriggerEventType::SkillTreeOpened); }
    void NotEnoughConstructionWorkers();
    void OtherTechIsInProgress() { Add(TriggerEventType::BoostResearch); }
    void OtherInventoryIsBreaking() { Add(TriggerEventType::InventoryBroke); }
    void NoPurchaseDefensiveBuildingVisit() { Add(TriggerEventType::Fortification); }

    /// Sends the collected events to the server. Does nothing while an earlier request is still running. If a request
    /// fails, its events are lost.
    void SendEvents();
    void Clear();

private:
    void Add(TriggerEventType type, std::optional<int32_t> workersCount = {}, std::optional<double> goldMoney = {});

    const Ref<QuietRequest> _request = New<QuietRequest>();
    Monitor _lock;
    List<Ref<TriggerEvent>> _events = List<Ref<TriggerEvent>>::New();
    Dictionary<TriggerEventType, DateTime> _lastSentByEventType = Dictionary<TriggerEventType, DateTime>::New();
};

}
