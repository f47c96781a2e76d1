#pragma once

#include "screens/scene/menus/MapMenuContext.h"

namespace vantrel {

/// A menu with actions for another player's outpost.
class GlobalMapExternalBuildingMenuContext : public GlobalMapMenuContext<ExternalSlotNote> {
    VANTREL_OBJECT(GlobalMapExternalBuildingMenuContext)
public:
    Child<UserNoteContext> User;
    StringProperty Name, MapPos;
    IntProperty Level;
    IntProperty TypeId;
    /// The number of screws that the player gets for destroying the outpost.
    IntProperty AttackingPrize;
    /// False while the outpost is being built or placed on the map. The menu then has no buttons.
    BoolProperty IsInteractionAvailable;
    BoolProperty IsBroken;
    /// True if the owner belongs to the player's alliance.
    BoolProperty InSameClan;
    /// True if the owner isn't in the player's alliance and the outpost isn't broken. A broken outpost can't be
    /// attacked again before it is repaired.
    BoolProperty IsAttackable;
    BoolProperty CanSendReinforcements;

    void OnAttack();
    void OnIntelligence();
    void OnReinforcement();
    void OnOpenPersonalPage();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void OnRefresh(const UserReadGuard& user) override;

private:
    void Send(TroopsOrderId order) const;
    void CheckAndSend(TroopsOrderId checked, TroopsOrderId order) const;
};

}
