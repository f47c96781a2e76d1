#pragma once

#include "base/Dictionary.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class Troops;
class UserReadGuard;

/// The number of troops of one type, and how many of them were lost. A value is null if it isn't known.
struct TroopsCount {
    std::optional<int64_t> LostCount;
    std::optional<int64_t> TotalCount;

    friend TroopsCount operator+(const TroopsCount& a, const TroopsCount& b) {
        return {a.LostCount.value_or(0) + b.LostCount.value_or(0), a.TotalCount.value_or(0) + b.TotalCount.value_or(0)};
    }
};

/// Selects the marches and troops that belong to a category, for example all troops in a tower. Some categories need
/// further values, for example the id of the tower. Throws an exception if such a value is missing in the settings.
class TroopsFilterHelper {
public:
    using Counts = Dictionary<int32_t, int64_t>;
    using Units = List<Ref<Unit>>;
    using TypeCounts = Dictionary<Ref<const SceneObjectType>, TroopsCount>;

    static Units GetFilteredUnits(const UserReadGuard& user, TroopsFilterCategories category,
                                  const TroopsFilterSettings& settings);
    /// Returns how many troops of each type belong to the category. If `units` isn't null, counts only the troops of
    /// these marches. Don't change the result, because it can be the player's own data and not a copy.
    static Counts GetFilteredTroops(const UserReadGuard& user, TroopsFilterCategories category,
                                    const TroopsFilterSettings& settings, Units units = nullptr);
    /// Returns the sum of the troops of all given marches.
    static Counts GetTroops(const Units& units);

    /// Prepares troops for a list on a screen: replaces their type ids by types, and adds the losses in a battle
    /// report. Skips types that don't exist in the configuration. `losses` can be null. Returns null if there are no
    /// troops. In a battle report, the total numbers can be unknown. Then `troops` is null, and the list contains only
    /// losses.
    static TypeCounts ConvertTroopsList(const Counts& troops, const Counts& losses, bool usedInBattleReport);
    /// Returns the troops that can be converted into mutants with antigen.
    static TypeCounts GetAvailableForMutationTroops(const Counts& troops);

    // The next two functions return only a part of `troops`: the hidden missiles, which can also hit allies, and the
    // troops of the future city. They return null if `troops` is null.
    static Counts FilterHiddenMissileTroops(const Counts& troops);
    static Counts FilterFutureTroops(const Counts& troops);

private:
    static Units GetUnitsInTower(const UserReadGuard& user, const TroopsFilterSettings& settings, bool ofOwner);
    static Units GetUnitsInAllianceCity(const UserReadGuard& user, const TroopsFilterSettings& settings, bool ofOwner);
};

}
