#pragma once

#include "model/map/LocationNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The mines, towers and alliance cities of which the client knows something.
class LocationNoteManager : public NoteManager<int64_t, LocationNote> {};

}
