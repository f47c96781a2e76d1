#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class QuestState;

/// Kinds of entries in the list of events.
VANTREL_ENUM(EventType, int32_t,
    StaticDiscount = 0, Tournament = 1, AllianceMissionType = 2, PersonalEvent = 3, Bluelight = 4, Gift = 5,
    QuestTeaser = 6, GeneralsEvent = 7, PromotionGift = 8, RobberyGeneralsEvent = 9)
VANTREL_ENUM(GlobalEventState, int32_t, Teaser = 0, Active = 1, Finished = 2)

/// An entry in the list of events, with the time left. Its kinds fill in what it is about.
class GlobalEventSelectorItemContextBase : public RefreshableContext {
    VANTREL_OBJECT(GlobalEventSelectorItemContextBase)
public:
    struct BaseData {
        UserRef<QuestState> State;  // where there is one
        vantrel::EventType EventType{};
        GlobalEventState EventStateId{};
        Action<> Callback;  // when the event ends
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
    /// What stands before the time that is left.
    virtual String GetDurationTitle(const UserReadGuard& user);
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// False when the time is over.
    bool ShowDurations(const UserReadGuard& user);

    Action<> _callback;
};

#define VANTREL_GLOBAL_EVENT_MEMBERS                                                                 \
    FIELD(Name), FIELD(Duration), FIELD(DeadlineTimeText), FIELD(EventTypeId), \
        FIELD(EventStateId), METHOD(Click)

/// A quest that is a gift.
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

/// One in which payments earn points, and points chests.
class BlueLightItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(BlueLightItemContext)
public:
    struct Data : BaseData {
        int64_t EventId = 0;
        bool ShowBankButton = false;
    };
    BoolProperty ShowBankButton;
    IntProperty ChestType;  // from the smallest one on
    IntProperty BonusId;  // the next chest, an item
    StringProperty Value;

    /// Of all that run.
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
