#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralsCenterContext.h"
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
    StringProperty MonsterName, TrevelTimeValue;
    IntProperty MonsterHPLeftValue, HitPrice;

    void OnSelectClick();
    void OnAttackClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsRecalling() const;
    void Select(int64_t generalId);
    /// The one who went last time.
    std::optional<int64_t> FindLastUsed(const UserReadGuard& user, const GeneralsHelper::Generals& offered) const;
    void SendOnMonster();

    std::optional<int64_t> _selected;
};

}
