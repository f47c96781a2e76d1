#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// The progress of a march. The player can speed up their own march or call it back. If enemies are coming, the player
/// can activate a shield that stops them.
class UnitMoveProgressContext : public RefreshableContext {
    VANTREL_OBJECT(UnitMoveProgressContext)
public:
    /// The rest of the journey. The player can shorten it with gold or items.
    Child<JobContext> Job;
    /// The remaining time, or a text like "Arriving" while the march waits for the server.
    StringProperty DurationText;
    StringProperty StateText;  // like `DurationText`, but with the time in the form "1m 56s" instead of "1 : 56"
    /// True while the march is moving.
    BoolProperty ForegroundVisibility;
    // True if the button is visible. `CancelVisibility` is for calling the march back for free, which is possible only
    // for a short time. `BackVisibility` is for calling it back with an item, and `ShieldVisibility` for activating a
    // shield.
    BoolProperty CancelVisibility, BackVisibility, ShieldVisibility;

    /// Shows a march. Null clears the display.
    void Set(const UserReadGuard& user, const Ref<Unit>& unit);

    void OnCancelClick();
    void OnBackClick();
    void OnShieldClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowButtons(const UserReadGuard& user, const Ref<Unit>& unit);
    /// Offers items for calling the march back. After the player has chosen one, `self` executes the command.
    static void OfferItems(const Ref<UnitMoveProgressContext>& self, const UserRef<Unit>& unitRef);

    UserRef<Unit> _unitRef;
};

}
