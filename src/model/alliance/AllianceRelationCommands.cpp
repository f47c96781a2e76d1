#include "model/alliance/AllianceRelationCommands.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/EditAlliance.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(InitiateAllianceRelationshipInput, Object, nullptr,
    FIELD(AllianceId, "a"),
    FIELD(Type, "t"),
    FIELD(IsFromAttackWindow, "aw"))

VANTREL_TYPE(AddAllianceKnownProposalInput, Object, nullptr,
    FIELD(Type, "t"),
    FIELD(IsFromAttackWindow, "a"))

/// Returns the relation to this alliance. Creates it if there is none.
static Ref<KnownAlliance> GetRelation(const AllianceWrapper& alliance, int64_t allianceId) {
    if (auto known = alliance.GetKnownAllianceById(allianceId)) return known;
    auto known = New<KnownAlliance>();
    known->AllianceId = allianceId;
    alliance.AddKnownAlliance(known);
    return known;
}

InitiateAllianceRelationshipCmd::InitiateAllianceRelationshipCmd(int64_t allianceId, KnownAllianceType type,
                                                                 bool isFromAttackWindow)
    : AllianceCmd("Alliance.InitiateRelationship", MakeInput<InitiateAllianceRelationshipInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.Type = type;
                      input.IsFromAttackWindow = isFromAttackWindow;
                  })) {}

/// Stores the proposed relation, for example a war. It becomes active when the other alliance accepts it.
void InitiateAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto state = New<KnownAllianceStateInitiating>();
        state->Type = Request()->Value->Type;
        GetRelation(user.Alliance(), Request()->Value->AllianceId)->InitiatingState = state;
    });
}

/// Turns a proposal of another alliance into an active relation.
void AcceptAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto& alliance = user.Alliance();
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

/// Declines the request of the other alliance, or withdraws the request of the player's alliance.
void CancelAllianceRelationshipCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto& alliance = user.Alliance();
        alliance.RemoveKnownAllianceRequest(Request()->Value);
        const auto known = alliance.GetKnownAllianceById(Request()->Value);
        if (known && known->InitiatingState) known->InitiatingState->Cancelling = true;
        alliance.OnChanged.Enqueue();
    });
}

/// Ends a war or a treaty after the server has accepted this. If `terminationDate` is set, the relation ends then.
/// Otherwise, the player has agreed to the end that the other alliance wants, or the relation ends at once.
void TerminateAllianceRelationshipCmd::OnOkPartial(const std::optional<DateTime>& terminationDate) {
    EditAlliance([&](UserEditGuard& user) {
        const auto& alliance = user.Alliance();
        const auto known = alliance.GetKnownAllianceById(Request()->Value);
        if (!known) return;
        auto& state = known->TerminatingState;
        if (terminationDate) {
            state = New<KnownAllianceStateTerminating>();
            state->TerminatorAllianceId = alliance.Id();
            state->TerminationDate = *terminationDate;
        } else if (state && state->TerminatorAllianceId != alliance.Id()) {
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

/// Marks another alliance as a friend or an enemy, or removes the mark.
void SetAllianceDiplomaticStatusCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) {
        const auto& status = Request()->Value;
        auto& statuses = user.Alliance().MutableDiplomacy().DiplomaticStatuses;
        RemoveFrom(statuses, &DiplomaticStatus::AllianceId, status->AllianceId);
        if (status->TypeId != DiplomaticStatusTypeId::None) AddTo(statuses, Ref<DiplomaticStatus>(status));
    });
}

AddAllianceKnownProposalCmd::AddAllianceKnownProposalCmd(KnownAllianceType type, bool isFromAttackWindow)
    : AllianceCmd("Alliance.AddKnownAllianceProposal", MakeInput<AddAllianceKnownProposalInput>([&](auto& input) {
                      input.Type = type;
                      input.IsFromAttackWindow = isFromAttackWindow;
                  })) {}

/// Shows which kind of relation this alliance is looking for. Other alliances can see this too.
static void SetProposal(const Ref<KnownAllianceProposal>& proposal) {
    EditAlliance([&](UserEditGuard& user) {
        user.Alliance().SetKnownAllianceProposal(proposal);
        user.Alliance().OnChanged.Enqueue();
    });
}

void AddAllianceKnownProposalCmd::OnOkPartial(const Ref<KnownAllianceProposal>& proposal) { SetProposal(proposal); }
void DeleteAllianceKnownProposalCmd::OnOkPartial() { SetProposal(nullptr); }

}
