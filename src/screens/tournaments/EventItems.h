#pragma once

#include "screens/controls/GlobalEventItems.h"

/// \file
/// Entries in the list of events. Gifts are in `GlobalEventItems.h`. `Set` takes the object that the entry is about. A
/// tap opens its screen.

namespace vantrel {

class AllianceMission;
class Discount;
class GlobalEvent;
class UserPromotionOffer;

/// An entry for a running tournament, or for a finished one whose reward can be collected.
class GlobalEventTournamentItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventTournamentItemContext)
    IntProperty StateId;  // contains a `QuestStateId`
    IntProperty CollectedPoints;
    IntProperty IconIndex;  // selects the colour and the picture for the type of tournament
    StringProperty QuestStateText, ComplexityValue;
    /// Set only for tournaments with rounds: the current round and the alliance's standing.
    StringProperty CurrentRound, CvcStanding;
    /// The flags that the alliance's city holds, with their values. Set only for tournaments about flags.
    StringProperty CapturedFlags;
    BoolProperty HasReward;
    /// "Reward earned" or "Current reward". In a running tournament for flags, the reward isn't certain yet, because
    /// the alliance can still lose its flags.
    StringProperty RewardText;
    BoolProperty IsClanTournament;
    /// True if the tournament multiplies the rewards.
    BoolProperty ShowIcon;
    DoubleProperty TournamentMultiplierValue;

    void Set(const UserReadGuard& user, const Ref<QuestState>& state);
    void Click() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// Updates the mark for new tournaments, which disappears after some time.
    void RefreshOnNormalized(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
    String GetDurationTitle(const UserReadGuard& user) override;
};

/// An entry for a mission of the player's alliance.
class GlobalEventAllianceMissionItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventAllianceMissionItemContext)
    BoolProperty HasReward;
    BoolProperty IsActive;
    IntProperty CollectedPoints;
    StringProperty QuestStateText;
    StringProperty Picture;

    void Set(const UserReadGuard& user, const Ref<AllianceMission>& mission);
    /// Opens the mission. If the mission is finished and has brought no points, removes it from the list instead.
    void Click() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;

private:
    int64_t _missionId = -1;
};

/// An entry for a tournament that will start soon.
class GlobalEventQuestTeaserItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventQuestTeaserItemContext)
    BoolProperty IsClanTournament;
    StringProperty QuestStateText, ComplexityValue, CurrentRound;
    StringProperty RequiredAllianceCityLevel;  // "" if there is no required level

    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onStarted);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
    String GetDurationTitle(const UserReadGuard& user) override;

private:
    Ref<const GlobalEvent> _event;
};

/// An entry for a discount that is active or will start soon.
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

/// An entry for an event with rewards for the levels of generals.
class GlobalEventGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventGeneralsItemContext)
    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard&) override { return _end; }

private:
    std::optional<DateTime> _end;
};

/// An entry for an event in which the player can win generals in raids.
class GlobalEventPvEGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventPvEGeneralsItemContext)
    static bool IsActive(const UserReadGuard& user);
    void Set(const UserReadGuard& user, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
};

/// An entry for an event about scrolls, which are items that recruit a random general. After using a number of scrolls
/// of a certain type, the player gets a special general.
class GlobalEventRobberyGeneralsItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventRobberyGeneralsItemContext)
    StringProperty TooltipText;

    /// Returns the type id of the scrolls that count for this event. Returns null if the event isn't about scrolls.
    static std::optional<int32_t> GetItem(const UserReadGuard& user, const GlobalEvent& event);
    void Set(const UserReadGuard& user, const Ref<const GlobalEvent>& event, Action<> onOver);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard&) override { return _end; }

private:
    std::optional<DateTime> _end;
    std::optional<int32_t> _item;
};

/// An entry for a personal quest about battles. Only the main screen uses this class, for its button with the most
/// important event. The list of events uses another class for such quests.
class GlobalEventPersonalEventItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(GlobalEventPersonalEventItemContext)
    void Set(const UserReadGuard& user, const Ref<QuestState>& state);
    void Click() override;

protected:
    std::optional<DateTime> GetExpirationTime(const UserReadGuard& user) override;
};

/// An entry for a free offer.
class PromoGiftItemContext : public GlobalEventSelectorItemContextBase {
    VANTREL_OBJECT(PromoGiftItemContext)
    /// "" for the default picture.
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
