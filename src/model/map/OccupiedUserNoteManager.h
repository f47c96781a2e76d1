#pragma once

#include "model/map/OccupiedUserNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The players whose bases the player occupies.
class OccupiedUserNoteManager : public NoteManager<int64_t, OccupiedUserNote> {};

}
