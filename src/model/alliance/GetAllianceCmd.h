#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class AllianceCooperativeAttackData;
class AllianceGameData;
class AllianceNote;
class AllianceUserTroopsStats;
class KnownAllianceData;
class UserNote;

class GetAllianceOutput : public Object {
    VANTREL_OBJECT(GetAllianceOutput)
    int64_t AllianceId = 0;
    String Name;
    Ref<AllianceGameData> AllianceData;
    List<Ref<UserNote>> UserNotes;
    int32_t RatingLevelPos = 0;
    double RatingValue = 0;
    // The server sends this data separately from `AllianceData`. The client adds it to the alliance.
    Ref<vantrel::KnownAllianceData> KnownAllianceData;
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUnitsStats;  // by tower, then by user
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStats;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStatsLastWeek;
    Ref<AllianceCooperativeAttackData> CooperativeAttackData;
};

/// Loads the player's alliance from the segment of the game server that stores it.
class GetAllianceCmd : public GameCmd<GetAllianceCmd, int64_t, GetAllianceOutput> {
public:
    explicit GetAllianceCmd(const Ref<const AllianceNote>& note);

protected:
    void OnOk(const Ref<GetAllianceOutput>& output) override;

private:
    const Ref<const AllianceNote> _note;
};

}
