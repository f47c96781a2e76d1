#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// The progress of a march. The player can call the march back, speed it up, or activate a shield against it.
class UnitMoveProgressContext : public RefreshableContext {
    VANTREL_OBJECT(UnitMoveProgressContext)
public:
    /// The remaining way, which the player can shorten with gold or items.
    Child<JobContext> Job;
    /// The remaining time, or the reason why the march is waiting.
    StringProperty DurationText;
    /// True while the march is moving.
    BoolProperty ForegroundVisibility;
    // True if the button is visible. The player can cancel a march for free only for a short time. After that, calling
    // it back takes an item.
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
    /// Offers items for calling the march back. `self` is the context that executes the command.
    static void OfferItems(const Ref<UnitMoveProgressContext>& self, const UserRef<Unit>& unitRef);

    UserRef<Unit> _unitRef;
};

}
