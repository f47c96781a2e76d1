#pragma once

#include "model/alliance/AllianceNote.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Loads the public data of alliances and stores it in the cache. Set `updateNotes` to false for alliances of other
/// game worlds, which must not be cached.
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
