#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Troops;
class Unit;

/// Where added troops went, so that they can be taken back. A place that got none has an absent record.
class TroopsAddUndoState : public Object {
public:
    Ref<Troops> ToSector;
    Ref<Troops> ToBunker;
    Ref<Troops> ToMissile;
    Ref<Troops> ToTraps;
    Ref<Unit> BunkerUnit;  // made for them

    TroopsAddUndoState(Ref<Troops> toSector, Ref<Troops> toBunker, Ref<Troops> toMissile, Ref<Troops> toTraps) noexcept
        : ToSector(std::move(toSector)),
          ToBunker(std::move(toBunker)),
          ToMissile(std::move(toMissile)),
          ToTraps(std::move(toTraps)) {}
    static Ref<TroopsAddUndoState> Sum(const TroopsAddUndoState& first, const TroopsAddUndoState& second);
};

}
