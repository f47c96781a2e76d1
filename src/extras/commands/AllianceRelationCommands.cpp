#include "extras/commands/AllianceRelationCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/EditAlliance.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(InitiateAllianceRelationshipInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(Type, "t"),
    FIELD(IsFromAttackWindow, "aw"))

VANTREL_TYPE(AddAllianceKnownProposalInput, Object,
    FIELD(Type, "t"),
    FIELD(IsFromAttackWindow, "a"))

/// Returns the stored relation to another alliance. Adds an empty one if there was no relation.
static Ref<KnownAlliance> GetRelation(AllianceWrapper& alliance, int64_t allianceId) {
    if (auto known = alliance.GetKnownAllianceById(allianceId)) return known;
    auto known = New<KnownAlliance>();
    known->AllianceId = allianceId;
    alliance.AddKnownAlliance(known);
    return known;
}

/// Creates the command that proposes a relation to another alliance, for example a war. `isFromAttackWindow` tells the
/// server if the player did this in the attack window.
InitiateAllianceRelationshipCmd::InitiateAllianceRelationshipCmd(int64_t allianceId, KnownAllianceType type,
                                                                 bool isFromAttackWindow)
    : AllianceCmd("Alliance.InitiateRelationship", MakeInput<InitiateAllianceRelationshipInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.Type = type;
                      input.IsFromAttackWindow = isFromAttackWindow;
                  })) {}

/// Stores that the player's alliance has proposed a relation to another alliance, for example a war. The relation
/// becomes active when the other alliance accepts it.
void InitiateAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto state = New<KnownAllianceStateInitiating>();
        state->Type = Request()->Value->Type;
        GetRelation(user.Alliance(), Request()->Value->AllianceId)->InitiatingState = state;
    });
}

/// The player has accepted a relation that another alliance had proposed, for example a war. Stores the relation as
/// active, and removes the proposal.
void AcceptAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        auto& alliance = user.Alliance();
        const int64_t allianceId = Request()->Value;
        const auto request = alliance.GetKnownAllianceRequestByAllianceId(allianceId);
        if (!request) return;
        const auto state = New<KnownAllianceStateActive>();
        state->Type = request->Type;
        state->ActivatedDate = AppModel::ServerTime().UtcNow();
        GetRelation(alliance, allianceId)->ActiveState = state;
        alliance.RemoveKnownAllianceRequest(allianceId);
        alliance.OnChanged.Enqueue();
    });
}

/// If the player has declined another alliance's proposal, removes this `KnownAllianceRequest`. If the player has
/// withdrawn a proposal of the player's own alliance, marks its `InitiatingState` as `Cancelling`. The server removes
/// the state later.
void CancelAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        auto& alliance = user.Alliance();
        alliance.RemoveKnownAllianceRequest(Request()->Value);
        const auto known = alliance.GetKnownAllianceById(Request()->Value);
        if (known && known->InitiatingState) known->InitiatingState->Cancelling = true;
        alliance.OnChanged.Enqueue();
    });
}

/// The server has accepted that the player's alliance ends a relation, for example a war. If `terminationDate` isn't
/// null, the relation stays active until then. Null has two possible meanings. If the other alliance had already asked
/// to end the relation, the player has now agreed to this. Otherwise, the relation has ended at once.
void TerminateAllianceRelationshipCmd::OnOkPartial(const std::optional<DateTime>& terminationDate) {
    EditAlliance([&](UserEditGuard& user) {
        auto& alliance = user.Alliance();
        const auto known = alliance.GetKnownAllianceById(Request()->Value);
        if (!known) return;
        auto& state = known->TerminatingState;
        const bool otherWantsToEnd = state && state->TerminatorAllianceId != alliance.Id();
        if (terminationDate) {
            state = New<KnownAllianceStateTerminating>();
            state->TerminatorAllianceId = alliance.Id();
            state->TerminationDate = *terminationDate;
        } else if (otherWantsToEnd) {
            state->Confirmed = true;
        } else {
            alliance.RemoveKnownAlliance(known->AllianceId);
        }
    });
}

void CancelTerminateAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto known = user.Alliance().GetKnownAllianceById(Request()->Value);
        if (known && known->TerminatingState) known->TerminatingState->Cancelling = true;
        user.Alliance().OnChanged.Enqueue();
    });
}

/// Stores that the player has marked another alliance as a friend or an enemy. Replaces the previous mark. The status
/// `None` only removes the previous mark.
void SetAllianceDiplomaticStatusCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto& status = Request()->Value;
        auto& statuses = user.Alliance().MutableDiplomacy().DiplomaticStatuses;
        RemoveFrom(statuses, &DiplomaticStatus::AllianceId, status->AllianceId);
        if (status->TypeId != DiplomaticStatusTypeId::None) AddTo(statuses, Ref<DiplomaticStatus>(status));
    });
}

/// Creates the command that announces that the alliance is looking for this kind of relation, for example a war.
/// `isFromAttackWindow` tells the server if the player did this in the attack window.
AddAllianceKnownProposalCmd::AddAllianceKnownProposalCmd(KnownAllianceType type, bool isFromAttackWindow)
    : AllianceCmd("Alliance.AddKnownAllianceProposal", MakeInput<AddAllianceKnownProposalInput>([&](auto& input) {
                      input.Type = type;
                      input.IsFromAttackWindow = isFromAttackWindow;
                  })) {}

/// Stores which kind of relation this alliance is looking for, so that the screens show it.
static void SetProposal(const Ref<KnownAllianceProposal>& proposal) {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().SetKnownAllianceProposal(proposal);
        user.Alliance().OnChanged.Enqueue();
    });
}

void AddAllianceKnownProposalCmd::OnOkPartial(const Ref<KnownAllianceProposal>& proposal) { SetProposal(proposal); }
void DeleteAllianceKnownProposalCmd::OnOkPartial() { SetProposal(nullptr); }

}
