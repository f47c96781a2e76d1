#pragma once

#include "screens/generals/GeneralCardContext.h"

namespace vantrel {

/// Who of the player's generals works in his base. A tap leads to where he changes that.
class ActiveGeneralsContext : public RefreshableContext {
    VANTREL_OBJECT(ActiveGeneralsContext)
    Child<ContextList<GeneralItemContext>> ActiveGenerals;
    BoolProperty IsGeneralEnabled;
    /// There is room for another one.
    BoolProperty CanActivateGeneral;

    void OnActivateGeneralClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
