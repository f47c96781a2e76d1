#pragma once

#include "screens/generals/GeneralCardContext.h"

namespace vantrel {

/// Shows the generals that are active in the player's base. A tap opens the tab where the player can choose other
/// generals.
class ActiveGeneralsContext : public RefreshableContext {
    VANTREL_OBJECT(ActiveGeneralsContext)
    Child<ContextList<GeneralItemContext>> ActiveGenerals;
    BoolProperty IsGeneralEnabled;
    /// True if there is a free place for another general.
    BoolProperty CanActivateGeneral;

    void OnActivateGeneralClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
