#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceNote;
class LocationNote;
class UserNote;

/// What the server tells of a part of the map.
class MapOutput : public Object {
    VANTREL_OBJECT(MapOutput)
    List<Ref<UserNote>> UserNotes;
    List<Ref<LocationNote>> LocationNotes;
    List<Ref<AllianceNote>> AllianceNotes;
};

}
