#pragma once

#include "base/Dictionary.h"
#include "base/Register.h"

namespace vantrel {

class AllianceGameData;
class AllianceUserTroopsStats;
class KnownAllianceData;

/// What travels with every request about the player's alliance: which one it is, and what the client knows of it.
class AllianceRequestDto : public Object {
    VANTREL_OBJECT(AllianceRequestDto)
    int64_t AllianceId = 0;
    int64_t KnownAllianceRevision = 0;
};

/// With the input of a command.
template <class T>
class AllianceRequestDtoOf : public AllianceRequestDto {
    VANTREL_OBJECT(AllianceRequestDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AllianceRequestDtoOf, (T), AllianceRequestDto, nullptr,
    FIELD(Value, "o"))

/// What comes with every answer about the alliance. All of it belongs to `AllianceGameData`, the alliance's whole
/// state, which comes when the client's is old.
class AllianceResponseDto : public Object {
    VANTREL_OBJECT(AllianceResponseDto)
    String Name;
    Ref<vantrel::AllianceGameData> AllianceGameData;
    Ref<vantrel::KnownAllianceData> KnownAllianceData;
    // By member.
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStats;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UserTroopsStatsLastWeek;
    /// By tower, then by user.
    Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>> TowerUnitsStats;
};

/// With the output of a command.
template <class T>
class AllianceResponseDtoOf : public AllianceResponseDto {
    VANTREL_OBJECT(AllianceResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AllianceResponseDtoOf, (T), AllianceResponseDto, nullptr,
    FIELD(Value, "o"))

}
