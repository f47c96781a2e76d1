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

/// A place for one member's troops: closed, free or taken.
class JointAttackSlotItemContext : public RefreshableContext {
    VANTREL_OBJECT(JointAttackSlotItemContext)
public:
    VANTREL_NESTED_ENUM(SlotStates, int32_t, None = 0, Occupied = 1, Empty = 2, Buyable = 3, Locked = 4)

    Child<UserNoteContext> TroopsOwner;
    BoolProperty CanSeeTroopsInfo, CanJoinAttack, ContainsOwnTroops, CanRemoveTroops;
    IntProperty SlotNumber, SlotState;
    /// In gold; "" while the player has the item that opens them all.
    StringProperty SlotUnlockPrice;
    /// How long they are still on their way.
    StringProperty TroopsArrivalTime;
    StringProperty ActionText, TotalOffense, TotalDefense;
    /// The general's, by its place among all; -1 for none.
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
    /// The slot's troops, once they are at the initiator's.
    Ref<Unit> FindArrivedUnit(const UserReadGuard& user) const;
    bool AreTroopsOnTheWay(const UserReadGuard& user) const;

    Ref<JointAttackSlotState> _data;
    bool _isOnTheWay = false;
};

/// A joint attack until it leaves: who takes part, how strong they are together, and what can still be done.
class JointAttackDetailsFormContext : public FormContext<JointAttackDetailsState> {
    VANTREL_OBJECT(JointAttackDetailsFormContext)
public:
    Child<ContextList<JointAttackSlotItemContext>> Slots;
    Child<AllianceEmblemContext> AllianceEmblem;
    Child<NoteContext> TargetNote;
    BoolProperty AllianceEmblemVisibility, CanRemoveAttack, IsInitiator, EnemyIsNPC;
    /// What the player has researched lets it leave early.
    BoolProperty CanSendNow;
    StringProperty BonusButtonText, BonusItemText, BonusEffectTime;
    /// There are others to take.
    BoolProperty HasOtherBonuses;
    StringProperty Description, TimeTillAttack, TravelTime;
    /// Of upkeep: what is used of what there is room for.
    StringProperty OwnConsumptionCapacity, TotalConsumptionCapacity;
    StringProperty TotalOffense, TotalDefense;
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
    /// Whoever's record it is.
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
    template <class TCmd>
    Action<> EndBy(const Ref<TCmd>& cmd);

    std::optional<int64_t> _attackId, _initiatorId;
    int32_t _bonusItemId = 0;
    List<Ref<const BlackMarketItem>> _bonuses = List<Ref<const BlackMarketItem>>::New();
};

/// Opens a closed slot for gold, or all of them with an item.
class CooperativeAttackSlotOpenContext : public PopupContextRefreshable<JointAttackSlotState> {
    VANTREL_OBJECT(CooperativeAttackSlotOpenContext)
public:
    /// That opens them all, with how many the player has.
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
