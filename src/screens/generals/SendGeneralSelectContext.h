#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/generals/MonsterTabContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The screen where the player selects a general for a march or for a fight against a monster.
class SendGeneralSelectContext : public FormContext<SendGeneralSelectState> {
    VANTREL_OBJECT(SendGeneralSelectContext)
    Child<ContextList<GeneralItemContext>> Generals;
    Child<DropDownContext> DropDownSort;
    Child<GeneralItemContext> SelectedGeneral;
    Child<GeneralsXPBoostContext> XpBoost;
    BoolProperty IsMonster;
    Child<MonsterAvatarContext> Avatar;
    /// Each general has an element: rock, paper or scissors. This is the bonus in percent for a general whose element
    /// beats the element of the opponent's generals.
    IntProperty AttackBonus;
    /// The elements of the generals in the enemy's base, according to the latest report about this base.
    Child<GeneralsElementsContext> EnemyElements;
    /// The text above `EnemyElements`. Without a report, it suggests scouting the enemy. "" if the march isn't an
    /// attack on a player.
    StringProperty EnemyElementsInfo;
    StringProperty MonsterName, TravelTimeValue;
    IntProperty MonsterHPLeftValue, HitPrice;
    /// A warning that the general can't kill the monster with one attack. "" if there is no reason for a warning.
    StringProperty Warning;

    void OnSelectClick();
    void OnAttackClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool IsRecalling() const;
    /// If the general is for a joint attack that is no longer possible, returns the key of a message with the reason.
    /// Otherwise returns null.
    const char* FindJointAttackRefusal(const UserReadGuard& user) const;
    /// Shows the generals of the allied marches in `CurrentState->Units`. The player selects one of these generals to
    /// send home.
    void ShowAllies(const UserReadGuard& user);
    int32_t MarkOf(int64_t generalId) const {
        return static_cast<int32_t>(_selected == generalId ? GeneralSelectionType::Simple : GeneralSelectionType::None);
    }
    void ShowWarning(const UserReadGuard& user);
    void ShowEnemyElements(const UserReadGuard& user);
    void Select(int64_t generalId);
    void Choose(int64_t generalId);
    /// Returns the general that the player last sent on the same kind of task, for example to attack a tower. Returns
    /// null if there is none, or if this general isn't in `offered`.
    std::optional<int64_t> FindLastUsed(const UserReadGuard& user, const GeneralsHelper::Generals& offered) const;
    void LeaveAfterAttack();

    std::optional<int64_t> _selected;
};

}
