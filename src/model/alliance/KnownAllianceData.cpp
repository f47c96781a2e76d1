#include "model/alliance/KnownAllianceData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(KnownAllianceProposal, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceProposal",
    FIELD(Type, "t"),
    FIELD(Date, "d"))

VANTREL_TYPE(KnownAllianceRequest, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceRequest",
    FIELD(FromAllianceId, "a"),
    FIELD(Type, "t"),
    FIELD(Date, "d"))

VANTREL_TYPE(KnownAllianceStateInitiating, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceStateInitiating",
    FIELD(Type, "t"),
    FIELD(InitiatedDate, "d"),
    FIELD(Cancelling, "c"))

VANTREL_TYPE(KnownAllianceStateActive, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceStateActive",
    FIELD(Type, "t"),
    FIELD(ActivatedDate, "d"))

VANTREL_TYPE(KnownAllianceStateTerminating, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceStateTerminating",
    FIELD(TerminationDate, "d"),
    FIELD(TerminatorAllianceId, "t"),
    FIELD(Confirmed, "c"),
    FIELD(Cancelling, "b"))

VANTREL_TYPE(KnownAlliance, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAlliance",
    FIELD(AllianceId, "a"),
    FIELD(InitiatingState, "i"),
    FIELD(ActiveState, "c"),
    FIELD(TerminatingState, "d"))

VANTREL_TYPE(KnownAllianceData, Object, "Assets.Core.Model.Gameplay.Alliance.KnownAllianceData",
    FIELD(Proposal, "p"),
    FIELD(KnownAlliances, "k"),
    FIELD(KnownAllianceRequests, "r"))

VANTREL_TYPE(DiplomaticStatus, Object, "Assets.Core.Model.Gameplay.Alliance.DiplomaticStatus",
    FIELD(AllianceId, "i"),
    FIELD(TypeId, "s"),
    FIELD(Description, "d"))

VANTREL_TYPE(AllianceDiplomacyData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceDiplomacyData",
    FIELD(DiplomaticStatuses, "s"))

}
