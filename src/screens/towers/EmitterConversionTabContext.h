#pragma once

#include "model/player/UserRef.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Location;

/// Turns the player's troops at a tower into mutants, for its antigen.
class EmitterConversionTabContext : public RefreshableContext {
    VANTREL_OBJECT(EmitterConversionTabContext)
public:
    Child<TroopsContext> Troops;
    /// Which groups of troops a tower of this level takes; "" for none.
    StringProperty AvailableGroups;
    // That the chosen troops need, and what there is.
    IntProperty Antigen, TotalAntigen;
    BoolProperty MutationAvailability;
    /// What keeps the player from it; "" for nothing.
    StringProperty Message;

    void Set(const UserRef<Location>& tower);
    void OnClickMutate();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnSelected(const UserReadGuard& user, int32_t, int64_t, bool) { Restrict(user); }
    /// What one of each takes, and the level that a group waits for.
    void ShowRules(const UserReadGuard& user);
    /// No line may take more than the antigen that the others leave.
    void Restrict(const UserReadGuard& user);
    void OnMutated();
    static String GetAvailableGroups(int32_t level);

    UserRef<Location> _tower;
    Dictionary<int32_t, int64_t> _available;
};

}
