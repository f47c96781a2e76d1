#pragma once

#include "model/player/UserRef.h"
#include "screens/troops/TroopsContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Location;

/// The tab of a tower where the player turns troops into mutants. This uses up antigen, which the tower collects from
/// battles.
class TowerConversionTabContext : public RefreshableContext {
    VANTREL_OBJECT(TowerConversionTabContext)
public:
    Child<TroopsContext> Troops;
    /// Names the troops that the tower can turn into mutants, for example "Level 2 towers can turn these troops into
    /// mutants: Infantry". "" at level 1, because such a tower can't create mutants yet.
    StringProperty AvailableGroups;
    // `Antigen` is the amount that the selected troops need to mutate. `TotalAntigen` is the amount in the tower.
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
    void ShowRequirements(const UserReadGuard& user);
    void LimitSelection(const UserReadGuard& user);
    double ReduceSelection(const UserReadGuard& user, double storedAntigen);
    void LimitRows(const UserReadGuard& user, double remainingAntigen);
    void OnMutated();
    static String GetAvailableGroups(int32_t level);

    UserRef<Location> _tower;
    Dictionary<int32_t, int64_t> _available;
};

}
