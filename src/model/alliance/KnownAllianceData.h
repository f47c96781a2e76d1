#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(KnownAllianceType, int32_t, None = 0, War = 1, Enemy = 2, Ally = 3, NonAggressionPact = 4, Challenge = 5)

VANTREL_ENUM(DiplomaticStatusTypeId, int32_t, None = 0, Enemy = 1, Ally = 2)

class KnownAllianceProposal : public Object {
    VANTREL_OBJECT(KnownAllianceProposal)
    KnownAllianceType Type{};
    DateTime Date;
};

class KnownAllianceRequest : public Object {
    VANTREL_OBJECT(KnownAllianceRequest)
    int64_t FromAllianceId = 0;
    KnownAllianceType Type{};
    DateTime Date;
};

class KnownAllianceStateInitiating : public Object {
    VANTREL_OBJECT(KnownAllianceStateInitiating)
    KnownAllianceType Type{};
    std::optional<DateTime> InitiatedDate;
    bool Cancelling = false;  // true if the offer was withdrawn but isn't removed yet
};

class KnownAllianceStateActive : public Object {
    VANTREL_OBJECT(KnownAllianceStateActive)
    KnownAllianceType Type{};
    std::optional<DateTime> ActivatedDate;
};

class KnownAllianceStateTerminating : public Object {
    VANTREL_OBJECT(KnownAllianceStateTerminating)
    DateTime TerminationDate;
    int64_t TerminatorAllianceId = 0;
    bool Confirmed = false;
    bool Cancelling = false;
};

/// The relation to another alliance, for example a war. If an alliance wants to end a relation, the relation stays
/// active until `TerminationDate`. Until then, it has both an `ActiveState` and a `TerminatingState`.
class KnownAlliance : public Object {
    VANTREL_OBJECT(KnownAlliance)
    int64_t AllianceId = 0;
    Ref<KnownAllianceStateInitiating> InitiatingState;
    Ref<KnownAllianceStateActive> ActiveState;
    Ref<KnownAllianceStateTerminating> TerminatingState;
};

class KnownAllianceData : public Object {
    VANTREL_OBJECT(KnownAllianceData)
    Ref<KnownAllianceProposal> Proposal;  // the relation for which the player's alliance is looking
    List<Ref<KnownAlliance>> KnownAlliances;
    List<Ref<KnownAllianceRequest>> KnownAllianceRequests;
};

class DiplomaticStatus : public Object {
    VANTREL_OBJECT(DiplomaticStatus)
    int64_t AllianceId = 0;
    DiplomaticStatusTypeId TypeId{};
    String Description;
};

class AllianceDiplomacyData : public Object {
    VANTREL_OBJECT(AllianceDiplomacyData)
    List<Ref<DiplomaticStatus>> DiplomaticStatuses;
};

}
