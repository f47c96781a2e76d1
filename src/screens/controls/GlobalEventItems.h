#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class QuestState;

/// Types of entries in the list of events.
VANTREL_ENUM(EventType, int32_t,
    StaticDiscount = 0, Tournament = 1, AllianceMissionType = 2, PersonalEvent = 3, Bluelight = 4, Gift = 5,
    QuestTeaser = 6, GeneralsEvent = 7, PromotionGift = 8, RobberyGeneralsEvent = 9)
VANTREL_ENUM(GlobalEventState, int32_t, Teaser = 0, Active = 1, Finished = 2)

/// An entry in the list of events. Shows the remaining time. Derived classes add the details of their event type.
class GlobalEventSelectorItemContextBase : public RefreshableContext {
    VANTREL_OBJECT(GlobalEventSelectorItemContextBase)
public:
    struct BaseData {
        UserRef<QuestState> State;  // null if the event isn't a quest
        vantrel::EventType EventType{};
        GlobalEventState EventStateId{};
        Action<> Callback;  // called when the event ends
    };
    StringProperty Name, Duration, DeadlineTimeText;
    IntProperty EventTypeId;
    IntProperty EventStateId{-1};

    void Set(const UserReadGuard& user, const BaseData& data);
    const std::optional<DateTime>& End() const { return ExpirationTime; }
    virtual void Click() {}

protected:
    UserRef<QuestState> State;
    std::optional<DateTime> ExpirationTime;

    virtual std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) { return {}; }
    /// Returns the label in front of the remaining time.
    virtual String GetDurationTitle(const UserReadGuard& user);
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// Updates the remaining time. Returns false if the event has ended.
    bool ShowDurations(const UserReadGuard& user);

    Action<> _callback;
};

#define VANTREL_GLOBAL_EVENT_MEMBERS                                                                 \
    FIELD(Name), FIELD(Duration), FIELD(DeadlineTimeText), FIELD(EventTypeId), \
        FIELD(EventStateId), METHOD(Click)

/// Shows a gift that the player can collect.
class GiftItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GiftItemContext)
    StringProperty GiftIconName;

    void Set(const UserReadGuard& user, const BaseData& data);
    void OnGetReward();
    const UserRef<QuestState>& StateRef() const noexcept { return State; }

protected:
    void Subscribe(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
};

/// Shows a "blue light" event. In such an event, payments in the shop earn points, and the points earn chests.
class BlueLightItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(BlueLightItemContext)
public:
    struct Data : BaseData {
        int64_t EventId = 0;
        bool ShowBankButton = false;
    };
    BoolProperty ShowBankButton;
    IntProperty ChestType;  // 0 is the smallest chest
    IntProperty BonusId;  // item id of the next chest
    StringProperty Value;

    /// Returns the data of all running events of this type. `callback` is called when one of them ends.
    static List<Data> GetActive(const UserReadGuard& user, bool showBankButton, const Action<>& callback);
    void Set(const UserReadGuard& user, const Data& data);
    void OnOpenBank();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;

private:
    int64_t _eventId = 0;
};

}
