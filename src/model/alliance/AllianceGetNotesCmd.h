#pragma once

#include "model/alliance/AllianceNote.h"
#include "services/game/GameCmd.h"

namespace vantrel {

/// Loads the public data of alliances and stores it in the cache `AppModel::AllianceNotes()`. This cache is only for
/// alliances of the player's game world. So set `updateNotes` to false for alliances of other worlds.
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
