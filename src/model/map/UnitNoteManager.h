#pragma once

#include "model/map/UnitNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The marches of others in the part of the map that the client follows.
class UnitNoteManager : public NoteManager<UnitNoteId, UnitNote> {};

}
