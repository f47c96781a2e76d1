#pragma once

#include "screens/controls/GlobalEventItems.h"

/// \file
/// What stands in the list of events, beside gifts. `Set` takes what the entry is about, and a tap leads there.

namespace vantrel {

class AllianceMission;
class Discount;
class GlobalEvent;
class UserPromotionOffer;

/// A tournament that runs, or whose reward waits.
class GlobalEventTournamentItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventTournamentItemContext)
    IntProperty StateId;  // a `QuestStateId`
    IntProperty CollectedPoints;
    IntProperty IconIndex;  // the colour of what it is about
    StringProperty QuestStateText, ComplexityValue;
    /// Of a tournament in rounds, and how the alliance stands there.
    StringProperty CurrentRound, CvcStanding;
    /// What its city holds in a fight for them, by their worth.
    StringProperty CapturedFlags;
    BoolProperty RewardExistance;
    /// Says whether the reward is certain. An alliance can still lose the flags that bring one.
    StringProperty RewardText;
    BoolProperty IsClanTournament;
    /// It multiplies the prizes.
    BoolProperty ShowIcon;
    DoubleProperty TournamentMultiplierValue;

    void Set(const UserReadGuard& user, const Ref<QuestState>& state);
    void Click() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// A new one is so for a time only.
    void RefreshOnNormalized(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
    String GetDurationTitle(const UserReadGuard& user) override;
};

/// What the player's alliance does together.
class GlobalEventAllianceMissionItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventAllianceMissionItemContext)
    BoolProperty RewardExistance;
    BoolProperty IsActive;
    IntProperty CollectedPoints;
    StringProperty QuestStateText;
    StringProperty Picture;

    void Set(const UserReadGuard& user, const Ref<AllianceMission>& mission);
    /// One without a reward is put away.
    void Click() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;

private:
    int64_t _missionId = -1;
};

/// A tournament that is announced.
class GlobalEventQuestTeaserItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventQuestTeaserItemContext)
    BoolProperty IsClanTournament;
    StringProperty QuestStateText, ComplexityValue, CurrentRound;
    StringProperty RequiredAllianceCityLevel;  // empty for none

    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onStarted);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
    String GetDurationTitle(const UserReadGuard& user) override;

private:
    Ref<const GlobalEvent> _event;
};

/// Lower prices, now or soon.
class GlobalEventDiscountItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventDiscountItemContext)
    StringProperty DiscountValue;  // in percent

    void Set(const UserReadGuard& user, const Ref<const Discount>& discount, Action<> onOver);
    void Click() override;

protected:
    void RefreshOnNormalized(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
    String GetDurationTitle(const UserReadGuard& user) override;

private:
    void Show(GlobalEventState state);

    Ref<const Discount> _discount;
};

/// Generals bring rewards for their levels.
class GlobalEventGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventGeneralsItemContext)
    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard&) override { return _end; }

private:
    std::optional<DateTime> _end;
};

/// Raids bring generals.
class GlobalEventPvEGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventPvEGeneralsItemContext)
    /// Whether they do now.
    static bool IsActive(const UserReadGuard& user);
    void Set(const UserReadGuard& user, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
};

/// An item that is sure to bring a general after some tries.
class GlobalEventRobberyGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventRobberyGeneralsItemContext)
    StringProperty TooltipText;

    /// The item; absent when the event has none.
    static std::optional<int32_t> GetItem(const UserReadGuard& user, const GlobalEvent& event);
    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard&) override { return _end; }

private:
    std::optional<DateTime> _end;
    std::optional<int32_t> _item;
};

/// A fight for the player alone, on the main screen. The list of events has it as a quest.
class GlobalEventPersonalEventItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventPersonalEventItemContext)
    void Set(const UserReadGuard& user, const Ref<QuestState>& state);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
};

/// A gift among the offers.
class PromoGiftItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(PromoGiftItemContext)
    /// "" for the usual one.
    StringProperty GiftIconName;

    void Set(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);
    const UserRef<UserPromotionOffer>& Offer() const noexcept { return _offer; }
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;

private:
    UserRef<UserPromotionOffer> _offer;
};

}
