#pragma once

#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/NoteContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/TroopsStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;

/// A slot of a joint attack. Each slot takes the troops of one member. It can be locked, empty or occupied.
class JointAttackSlotItemContext : public RefreshableContext {
    VANTREL_OBJECT(JointAttackSlotItemContext)
public:
    VANTREL_NESTED_ENUM(SlotStates, int32_t, None = 0, Occupied = 1, Empty = 2, Buyable = 3, Locked = 4)

    Child<UserNoteContext> TroopsOwner;
    BoolProperty CanSeeTroopsInfo, CanJoinAttack, ContainsOwnTroops, CanRemoveTroops;
    IntProperty SlotNumber, SlotState;
    /// True if the slot will be for sale after the previous slot has been unlocked.
    BoolProperty MustUnlockPrevious;
    /// The price of the slot in gold. "" if the slot isn't for sale, or if the player has an item that opens all slots.
    StringProperty SlotUnlockPrice;
    /// The remaining time until the slot's troops arrive in the base of the player who has started the attack.
    StringProperty TroopsArrivalTime;
    StringProperty ActionText, TotalOffence, TotalDefence;
    /// The element of the slot's general: 0 for rock, 1 for paper, 2 for scissors. -1 if there is no general.
    IntProperty Element;

    void Set(const UserReadGuard& user, const Ref<JointAttackSlotState>& data);

    void UnlockSlot();
    void JoinAttack();
    void OpenTroopsInfo();
    void RemoveTroopsFromSlot();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// Returns the slot's troops after they have arrived in the base of the player who started the attack. Otherwise
    /// returns null.
    Ref<Unit> FindArrivedUnit(const UserReadGuard& user) const;
    bool AreTroopsOnTheWay(const UserReadGuard& user) const;
    SlotStates GetState() const;
    String GetActionText(const UserReadGuard& user) const;
    void ShowPermissions(const UserReadGuard& user);

    Ref<JointAttackSlotState> _data;
    bool _isOnTheWay = false;
};

/// The screen of a joint attack before it leaves. Shows the members, their total power and the remaining time.
class JointAttackDetailsFormContext : public FormContext<JointAttackDetailsState> {
    VANTREL_OBJECT(JointAttackDetailsFormContext)
public:
    Child<ContextList<JointAttackSlotItemContext>> Slots;
    Child<AllianceEmblemContext> AllianceEmblem;
    Child<NoteContext> TargetNote;
    BoolProperty AllianceEmblemVisibility, CanRemoveAttack, IsInitiator, EnemyIsNPC;
    /// True if the player can send the attack early. This requires a technology.
    BoolProperty CanSendNow;
    StringProperty BonusButtonText, BonusItemText, BonusEffectTime;
    /// True if the player can select another bonus.
    BoolProperty HasOtherBonuses;
    StringProperty Description, TimeTillAttack, TravelTime;
    /// The upkeep and its limit. `OwnConsumptionCapacity` is for the player's own troops, and
    /// `TotalConsumptionCapacity` for all troops in the attack.
    StringProperty OwnConsumptionCapacity, TotalConsumptionCapacity;
    StringProperty TotalOffence, TotalDefence;
    BoolProperty IsGeneralsAvailable;
    IntProperty Rocks, Papers, Scissors;

    void RemoveAttack();
    void SendAttack();
    void ApplyPowerBonus();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// The data of a joint attack. The player's own attacks and those of allies are objects of different types.
    /// GetAttack() copies both to this type, so that the other functions need no distinction.
    struct Attack {
        int64_t Id, InitiatorId, TargetSectorId;
        std::optional<BlackMarketItemId> Buff;
        std::optional<DateTime> BuffUntil;
        DateTime Departure;
        TimeSpan Travel;
        List<Ref<CooperativeAttackSlot>> Slots;
        double MaxConsumption;
        String Comment;
    };
    std::optional<Attack> GetAttack(const UserReadGuard& user) const;
    void ShowTarget(const UserReadGuard& user, int64_t targetId);
    void ShowBonus(const UserReadGuard& user, const Attack& attack);
    void ShowBonusTime(const UserReadGuard& user);
    void ShowTotals(const UserReadGuard& user, const Attack& attack);
    void ShowSlots(const UserReadGuard& user, const Attack& attack);
    template <class TCmd>
    Action<> EndBy(const Ref<TCmd>& cmd);

    std::optional<int64_t> _attackId, _initiatorId;
    /// The id of the item that makes the attack stronger, or 0.
    int32_t _bonusItemId = 0;
    List<Ref<const BlackMarketItem>> _otherBonuses = List<Ref<const BlackMarketItem>>::New();
};

/// A popup that opens a closed slot for gold, or all closed slots with an item.
class CooperativeAttackSlotOpenContext : public PopupContextRefreshable<JointAttackSlotState> {
    VANTREL_OBJECT(CooperativeAttackSlotOpenContext)
public:
    /// The item that opens all slots, and how many of them the player has.
    Child<TrophyItemContext> SlotOpenerItemContext;
    IntProperty SlotNumber, UnlockPrice;

    void OnUnlock();
    void OnUnlockAll();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
