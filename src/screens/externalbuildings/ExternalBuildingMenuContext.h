#pragma once

#include "screens/scene/menus/MapMenuContext.h"

namespace vantrel {

/// Another player's building outside of his base.
class GlobalMapExternalBuildingMenuContext : public GlobalMapMenuContext<ExternalSlotNote> {
    VANTREL_OBJECT(GlobalMapExternalBuildingMenuContext)
public:
    Child<UserNoteContext> User;
    StringProperty Name, MapPos;
    IntProperty Level;
    IntProperty TypeId;
    /// Screws for who destroys it.
    IntProperty AttackingPrize;
    /// It is built, and in its place.
    BoolProperty IsInteractionAvailable;
    BoolProperty IsBroken;
    /// Its owner is of the player's alliance.
    BoolProperty InSameClan;
    /// There is something left to destroy.
    BoolProperty IsAttackable;
    BoolProperty CanSendReinforcements;

    void OnAttack();
    void OnIntelligence();
    void OnReinforcement();
    void OnOpenPersonalPage();

protected:
    void OnRefresh(const UserReadGuard& user) override;

private:
    void Send(TroopsOrderId order) const;
    void CheckAndSend(TroopsOrderId checked, TroopsOrderId order) const;
};

}
