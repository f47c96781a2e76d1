#pragma once

#include "base/Dictionary.h"
#include "base/Register.h"

namespace vantrel {

class AllianceGameData;
class AllianceUserTroopsStats;
class KnownAllianceData;

/// The data that each request about the player's alliance contains. It identifies the alliance and the version that the
/// client has.
class AllianceRequestDto : public Object {
    VANTREL_OBJECT(AllianceRequestDto)
    int64_t AllianceId = 0;
    int64_t KnownAllianceRevision = 0;
};

/// The data of a request that also contains the input of a command (`Value`), for example the id of a new member.
template <class T>
class AllianceRequestDtoOf : public AllianceRequestDto {
    VANTREL_OBJECT(AllianceRequestDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AllianceRequestDtoOf, (T), AllianceRequestDto,
    FIELD(Value, "o"))

/// The data that each response about the player's alliance contains. The server sends the complete alliance in
/// `AllianceGameData` if the client's copy is outdated. Otherwise all fields are null.
class AllianceResponseDto : public Object {
    VANTREL_OBJECT(AllianceResponseDto)
    String Name;
    Ref<vantrel::AllianceGameData> AllianceGameData;
    Ref<vantrel::KnownAllianceData> KnownAllianceData;
    // The number and strength of each member's troops, by user id.
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStats;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStatsLastWeek;
    /// The number and strength of the troops that each member has in each tower, by tower id and then by user id.
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUnitsStats;
};

/// The data of a response that also contains the output of a command (`Value`).
template <class T>
class AllianceResponseDtoOf : public AllianceResponseDto {
    VANTREL_OBJECT(AllianceResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AllianceResponseDtoOf, (T), AllianceResponseDto,
    FIELD(Value, "o"))

}
