#pragma once

#include "model/alliance/AllianceNote.h"
#include "net/game/GameCmd.h"

namespace vantrel {

/// Fetches notes of alliances into their cache.
class AllianceGetNotesCmd : public GameCmd<AllianceGetNotesCmd, List<int64_t>, List<Ref<AllianceNote>>> {
public:
    explicit AllianceGetNotesCmd(const List<int64_t>& allianceIds) : GameCmd("GetAllianceNotes", allianceIds) {}

protected:
    void OnOk(const List<Ref<AllianceNote>>& notes) override;
};

}
