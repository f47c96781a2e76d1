#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceNote;
class LocationNote;
class MapRect;
class UnitNote;
class UserNote;

/// The public data of all objects in a part of the map, as the server returns it.
class MapNotes : public Object {
    VANTREL_OBJECT(MapNotes)
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<AllianceNote>> AllianceNotes;

    /// Stores each list in the cache for its kind of object, for example `UserNotes` in `UserNoteManager`.
    void Store() const;
};

/// All objects in a part of the map. Lists that weren't requested are null.
class MapOutput : public Object {
public:
    List<Ref<const UserNote>> UserNotes;
    List<Ref<const LocationNote>> LocationNotes;
    List<Ref<const UnitNote>> UnitNotes;
    // The bounds of the whole map, and the hole in the map, where nothing can be built. Null if the server hasn't sent
    // them yet.
    Ref<const MapRect> MapSize;
    Ref<const MapRect> MissingRect;
};

}
