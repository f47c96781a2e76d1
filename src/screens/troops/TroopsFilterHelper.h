#pragma once

#include "base/Dictionary.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class Troops;
class UserReadGuard;

/// How many there are of a type, and how many of them were lost; absent where that isn't known.
struct TroopsCount {
    std::optional<int64_t> LooseCount;
    std::optional<int64_t> TotalCount;

    friend TroopsCount operator+(const TroopsCount& a, const TroopsCount& b) {
        return {a.LooseCount.value_or(0) + b.LooseCount.value_or(0),
                a.TotalCount.value_or(0) + b.TotalCount.value_or(0)};
    }
};

/// Which marches and troops belong where. A category whose settings lack what it needs throws.
class TroopsFilterHelper {
public:
    using Counts = Dictionary<int32_t, int64_t>;
    using Units = List<Ref<Unit>>;
    /// In the order in which lists show them.
    using TypeCounts = Dictionary<Ref<const SceneObjectType>, TroopsCount>;

    static Units GetFilteredUnits(const UserReadGuard& user, TroopsFilterCategories category,
                                  const TroopsFilterSettings& settings);
    /// Of these marches, or of those that belong to the category. What the player has at home is his own record, not a
    /// copy.
    static Counts GetFilteredTroops(const UserReadGuard& user, TroopsFilterCategories category,
                                    const TroopsFilterSettings& settings, Units units = nullptr);
    /// All troops of the owners.
    static Counts GetTroops(const Units& units);

    /// Absent for nothing. A type that the configuration lacks is left out. `looses` may be absent.
    static TypeCounts ConvertTroopsList(const Counts& troops, const Counts& looses, bool usedInBattleReport);
    /// Those that antigen can change.
    static TypeCounts GetAvailableForMutationTroops(const Counts& troops);

    // An absent record stays absent.
    static Counts FilterHiddenMissileTroops(const Counts& troops);
    static Counts FilterFutureTroops(const Counts& troops);
    /// Adds to the first one, which it gives.
    static Counts MergeDictionaries(Counts to, const Counts& from);

private:
    static Units GetUnitsInTower(const UserReadGuard& user, const TroopsFilterSettings& settings, bool ofOwner);
    static Units GetUnitsInAllianceCity(const UserReadGuard& user, const TroopsFilterSettings& settings, bool ofOwner);
};

}
