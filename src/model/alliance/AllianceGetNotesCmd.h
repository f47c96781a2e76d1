#pragma once

#include "model/alliance/AllianceNote.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Fetches notes of alliances into their cache, or, of another game world, only as its result.
class AllianceGetNotesCmd : public GameCmd<AllianceGetNotesCmd, List<int64_t>, List<Ref<AllianceNote>>> {
public:
    explicit AllianceGetNotesCmd(const List<int64_t>& allianceIds, bool updateNotes = true)
        : GameCmd("GetAllianceNotes", allianceIds), _updateNotes(updateNotes) {}

protected:
    void OnOk(const List<Ref<AllianceNote>>& notes) override;

private:
    const bool _updateNotes;
};

}
