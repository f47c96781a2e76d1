#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/generals/MonsterTabContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// Chooses a general for a march, or sends one against a monster.
class SendGeneralSelectContext : public FormContext<SendGeneralSelectState> {
    VANTREL_OBJECT(SendGeneralSelectContext)
    Child<ContextList<GeneralItemContext>> Generals;
    Child<DropDownContext> DropDownSort;
    Child<GeneralItemContext> SelectedGeneral;
    Child<GeneralsXPBoostContext> XpBoost;
    BoolProperty IsMonster;
    Child<MonsterAvatarContext> Avatar;
    /// What one gains in percent by the right element.
    IntProperty AttackBonus;
    StringProperty MonsterName, TrevelTimeValue;
    IntProperty MonsterHPLeftValue, HitPrice;
    /// The chosen one won't kill the monster, and what follows for him.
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
    /// Why nobody can be chosen for that joint attack any more; null for no reason.
    const char* FindRefusal(const UserReadGuard& user) const;
    /// Those of allies, of whom one is sent home.
    void ShowAllies(const UserReadGuard& user);
    /// A `GeneralSelectionType`.
    int32_t MarkOf(int64_t generalId) const {
        return static_cast<int32_t>(_selected == generalId ? GeneralSelectionType::Simple : GeneralSelectionType::None);
    }
    void ShowWarning(const UserReadGuard& user);
    void Select(int64_t generalId);
    void Choose(int64_t generalId);
    /// The one who went last time.
    std::optional<int64_t> FindLastUsed(const UserReadGuard& user, const GeneralsHelper::Generals& offered) const;
    void LeaveAfterAttack();

    std::optional<int64_t> _selected;
};

}
