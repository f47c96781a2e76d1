#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Troops;
class Unit;

/// Records how many added troops went to the base, the bunker and the stores for missiles and traps, so that an undo
/// can remove them. A member is null if no troops went there.
class TroopsAddUndoState : public Object {
public:
    Ref<Troops> ToSector;
    Ref<Troops> ToBunker;
    Ref<Troops> ToMissile;
    Ref<Troops> ToTraps;
    Ref<Unit> BunkerUnit;  // the unit that was created for the troops in the bunker

    TroopsAddUndoState(Ref<Troops> toSector, Ref<Troops> toBunker, Ref<Troops> toMissile, Ref<Troops> toTraps) noexcept
        : ToSector(std::move(toSector)),
          ToBunker(std::move(toBunker)),
          ToMissile(std::move(toMissile)),
          ToTraps(std::move(toTraps)) {}
    static Ref<TroopsAddUndoState> Sum(const TroopsAddUndoState& first, const TroopsAddUndoState& second);
};

}
