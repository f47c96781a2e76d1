#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/NoteContext.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceCooperativeAttack;

/// A row for a joint attack that hasn't started yet.
class JointAttackListItemContext : public RefreshableContext {
    VANTREL_OBJECT(JointAttackListItemContext)
public:
    Child<UserNoteContext> AttackInitiator;
    Child<NoteContext> TargetNote;
    Child<AllianceEmblemContext> AllianceEmblem;
    /// `EnemyIsNPC` is true if no alliance holds the target.
    BoolProperty AllianceEmblemVisibility, EnemyIsNPC, CanRemoveAttack, IsGeneralsAvailable;
    StringProperty RankId, Time, SlotsQuantity, SquadFullness, BonusValue, TotalOffence, TotalDefence;
    /// Each general who takes part in the attack has an element: rock, paper or scissors. As in the game of this name,
    /// each element beats one of the others. The properties contain the number of generals with each element.
    IntProperty Rocks, Papers, Scissors;

    static int64_t KeyOf(const Ref<AllianceCooperativeAttack>& attack);
    void Set(const UserReadGuard& user, const Ref<AllianceCooperativeAttack>& attack);
    void RemoveAttack();
    void OpenDetails();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    UserRef<AllianceCooperativeAttack> _attack;
};

/// The tab with the alliance's joint attacks. The attack that leaves next comes first.
class AllianceJointAttacksTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceJointAttacksTabContext)
public:
    Child<ContextList<JointAttackListItemContext>> Items;
    BoolProperty CanInitiateCooperativeAttack, IsEmpty;

    void FindTarget();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
