#pragma once

#include "model/alliance/AllianceNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The alliances of which the client knows something.
class AllianceNoteManager : public NoteManager<int64_t, AllianceNote> {};

}
