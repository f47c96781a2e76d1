#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/NoteContext.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceCooperativeAttack;

/// A joint attack that waits for its departure.
class JointAttackListItemContext : public RefreshableContext {
    VANTREL_OBJECT(JointAttackListItemContext)
public:
    Child<UserNoteContext> AttackInitiator;
    Child<NoteContext> TargetNote;
    Child<AllianceEmblemContext> AllianceEmblem;
    /// `EnemyIsNPC`: no alliance holds the target.
    BoolProperty AllianceEmblemVisibility, EnemyIsNPC, CanRemoveAttack, IsGeneralsAvailable;
    StringProperty RankId, Time, SlotsQuantity, SquadFullness, BonusValue, TotalOffense, TotalDefense;
    /// Slots with a general of that element.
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

/// The alliance's joint attacks, the next one first.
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
