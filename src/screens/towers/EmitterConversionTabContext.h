#pragma once

#include "model/player/UserRef.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Location;

/// The tab where the player turns troops into mutants. This uses the antigen of a tower.
class EmitterConversionTabContext : public RefreshableContext {
    VANTREL_OBJECT(EmitterConversionTabContext)
public:
    Child<TroopsContext> Troops;
    /// The names of the groups of troops that can mutate at a tower of this level. "" if there are none.
    StringProperty AvailableGroups;
    // `Antigen` is the amount that the selected troops need. `TotalAntigen` is the available amount.
    IntProperty Antigen, TotalAntigen;
    BoolProperty MutationAvailability;
    /// The reason why the mutation isn't possible, or "".
    StringProperty Message;

    void Set(const UserRef<Location>& tower);
    void OnClickMutate();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnSelected(const UserReadGuard& user, int32_t, int64_t, bool) { LimitSelection(user); }
    /// Shows how much antigen one unit of each type needs, and the required tower level for each group.
    void ShowRequirements(const UserReadGuard& user);
    /// Reduces the selection to the troops for which the tower has enough antigen, and limits each row to what the
    /// player can still select.
    void LimitSelection(const UserReadGuard& user);
    double ReduceSelection(const UserReadGuard& user, double storedAntigen);
    void LimitRows(const UserReadGuard& user, double remainingAntigen);
    void OnMutated();
    static String GetAvailableGroups(int32_t level);

    UserRef<Location> _tower;
    Dictionary<int32_t, int64_t> _available;
};

}
