/*
 * Adds and subtracts troop counts per type, without changing the arguments.
 */
#include "model/army/TroopsCounts.h"

namespace vantrel {

TroopsCounts Sum(const TroopsCounts& first, const TroopsCounts& second) {
    // Copy `first`, because the loop below would otherwise change the caller's dictionary.
    auto sum = first ? first.Clone() : TroopsCounts::New();
    if (second)
        for (const auto& [typeId, count] : second) sum.GetOrAdd(typeId) += count;
    return sum;
}

TroopsCounts Difference(const TroopsCounts& all, const TroopsCounts& removed) {
    auto difference = TroopsCounts::New();
    if (all)
        for (const auto& [typeId, count] : all) {
            const int64_t left = count - (removed ? removed.GetValueOrDefault(typeId) : 0);
            // Removing 5 of 3 gives -2, so the type is left out.
            if (left > 0) difference.Add(typeId, left);
        }
    return difference;
}

}
