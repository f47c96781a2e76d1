#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceNote;
class LocationNote;
class MapRect;
class UnitNote;
class UserNote;

/// What the server tells of a part of the map.
class MapNotes : public Object {
    VANTREL_OBJECT(MapNotes)
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<AllianceNote>> AllianceNotes;

    /// Into the caches.
    void Store() const;
};

/// What there is in a part of the map. Lists that weren't asked for are absent.
class MapOutput : public Object {
public:
    List<Ref<const UserNote>> UserNotes;
    List<Ref<const LocationNote>> LocationNotes;
    List<Ref<const UnitNote>> UnitNotes;
    // Of the whole map; absent as long as the server hasn't told.
    Ref<const MapRect> MapSize;
    Ref<const MapRect> MissingRect;
};

}
