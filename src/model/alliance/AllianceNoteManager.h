#pragma once

#include "model/alliance/AllianceNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The cache of the public data of alliances.
class AllianceNoteManager : public NoteManager<int64_t, AllianceNote> {
protected:
    void Complete(AllianceNote& note) const override;
};

}
