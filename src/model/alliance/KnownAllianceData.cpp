/*
 * Maps the fields of the alliance relation and diplomacy types to the short keys that stand for
 * them in serialized data.
 */
#include "model/alliance/KnownAllianceData.h"

#include "base/Register.h"

namespace vantrel {

// A key has a meaning only within its type. For example, "d" is a date here, but TerminatingState
// in KnownAlliance. Cancelling is "c" in the initiating state but "b" in the terminating state,
// where "c" is Confirmed.
VANTREL_TYPE(KnownAllianceProposal, Object,
    FIELD(Type, "t"),
    FIELD(Date, "d"))

VANTREL_TYPE(KnownAllianceRequest, Object,
    FIELD(FromAllianceId, "a"),
    FIELD(Type, "t"),
    FIELD(Date, "d"))

VANTREL_TYPE(KnownAllianceStateInitiating, Object,
    FIELD(Type, "t"),
    FIELD(InitiatedDate, "d"),
    FIELD(Cancelling, "c"))

VANTREL_TYPE(KnownAllianceStateActive, Object,
    FIELD(Type, "t"),
    FIELD(ActivatedDate, "d"))

VANTREL_TYPE(KnownAllianceStateTerminating, Object,
    FIELD(TerminationDate, "d"),
    FIELD(TerminatorAllianceId, "t"),
    FIELD(Confirmed, "c"),
    FIELD(Cancelling, "b"))

VANTREL_TYPE(KnownAlliance, Object,
    FIELD(AllianceId, "a"),
    FIELD(InitiatingState, "i"),
    FIELD(ActiveState, "c"),
    FIELD(TerminatingState, "d"))

VANTREL_TYPE(KnownAllianceData, Object,
    FIELD(Proposal, "p"),
    FIELD(KnownAlliances, "k"),
    FIELD(KnownAllianceRequests, "r"))

VANTREL_TYPE(DiplomaticStatus, Object,
    FIELD(AllianceId, "i"),
    FIELD(TypeId, "s"),
    FIELD(Description, "d"))

VANTREL_TYPE(AllianceDiplomacyData, Object,
    FIELD(DiplomaticStatuses, "s"))

}
