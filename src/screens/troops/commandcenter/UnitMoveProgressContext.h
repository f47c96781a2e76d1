#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// How far a march has come, and what the player can do about it: call it back, speed it up, or protect himself from
/// it.
class UnitMoveProgressContext : public RefreshableContext {
    VANTREL_OBJECT(UnitMoveProgressContext)
public:
    /// The way, and how to have it sooner.
    Child<JobContext> Job;
    /// The time left, or what it waits for.
    StringProperty DurationText;
    /// It moves.
    BoolProperty ForegroundVisibility;
    // The buttons. One who has left for too long is called back with an item.
    BoolProperty CancelVisibility, BackVisibility, ShieldVisibility;

    /// Null for none.
    void Set(const UserReadGuard& user, const Ref<Unit>& unit);

    void OnCancelClick();
    void OnBackClick();
    void OnShieldClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowWays(const UserReadGuard& user, const Ref<Unit>& unit);
    /// Those that call it back. `self` waits for the answer.
    static void OfferItems(const Ref<UnitMoveProgressContext>& self, const UserRef<Unit>& unitRef);

    UserRef<Unit> _unitRef;
};

}
