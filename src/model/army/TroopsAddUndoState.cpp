#include "model/army/TroopsAddUndoState.h"

#include "model/army/Troops.h"

namespace vantrel {

static Ref<Troops> Add(const Ref<Troops>& first, const Ref<Troops>& second) {
    if (!first && !second) return nullptr;
    auto sum = New<Troops>();
    if (first) sum->AddTroops(*first);
    if (second) sum->AddTroops(*second);
    return sum;
}

/// Combines the records of troops that were added in two steps. A single undo can then remove the troops of both steps.
Ref<TroopsAddUndoState> TroopsAddUndoState::Sum(const TroopsAddUndoState& first, const TroopsAddUndoState& second) {
    auto sum = New<TroopsAddUndoState>(Add(first.ToSector, second.ToSector), Add(first.ToBunker, second.ToBunker),
                                       Add(first.ToMissile, second.ToMissile), Add(first.ToTraps, second.ToTraps));
    sum->BunkerUnit = first.BunkerUnit ? first.BunkerUnit : second.BunkerUnit;
    return sum;
}

}
