#pragma once

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class Unit;

/// How far a march has come, and what the player can do about it: call it back, speed it up, or protect himself from it.
class UnitMoveProgressContext : public RefreshableContext {
    VANTREL_OBJECT(UnitMoveProgressContext)
public:
    /// From 0 to 1, for a bar that moves on by itself in the seconds that are left.
    FloatProperty ProgressValue, LeftSeconds;
    /// The time left, or what it waits for.
    StringProperty DurationText;
    BoolProperty ProgressIsEmpty;
    /// It moves, and if so to its target.
    BoolProperty ForegroundVisibility, IsForwardDirection;
    // The buttons. One who has left for too long is called back with an item.
    BoolProperty CancelVisibility, BackVisibility, BoostVisibility, ShieldVisibility;
    /// It is brought home at once, for that much gold.
    BoolProperty ForceBoost;
    StringProperty BoostPrice;

    void Set(const UserReadGuard& user, const Ref<Unit>& unit);

    void OnCancelClick();
    void OnBackClick();
    void OnBoostClick();
    void OnShieldClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void SetProgress(const Unit& unit);
    void Update(const Unit& unit);
    void SetButtonsVisibility(const UserReadGuard& user, const Ref<Unit>& unit);
    void CancelUnit(bool useCancelUnitItem);

    UserRef<Unit> _unitRef;
    Ref<Resources> _boostCost;
};

}
