#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/commands/AllianceCmd.h"

/// \file
/// How the player's alliance stands to others. The server knows the rules; what the others do comes with the alliance's
/// refresh.

namespace vantrel {

class InitiateAllianceRelationshipInput : public Object {
    VANTREL_OBJECT(InitiateAllianceRelationshipInput)
    int64_t AllianceId = 0;
    KnownAllianceType Type{};
    bool IsFromAttackWindow = false;
};

/// Asks another alliance for a relation.
class InitiateAllianceRelationshipCmd
    : public AllianceCmd<InitiateAllianceRelationshipCmd, InitiateAllianceRelationshipInput, Void> {
public:
    InitiateAllianceRelationshipCmd(int64_t allianceId, KnownAllianceType type, bool isFromAttackWindow);

protected:
    void OnOkPartial() override;
};

class AcceptAllianceRelationshipCmd : public AllianceCmd<AcceptAllianceRelationshipCmd, int64_t, Void> {
public:
    explicit AcceptAllianceRelationshipCmd(int64_t allianceId)
        : AllianceCmd("Alliance.AcceptRelationship", allianceId) {}

protected:
    void OnOkPartial() override;
};

/// Declines what the other alliance asked for, and withdraws what this one did.
class CancelAllianceRelationshipCmd : public AllianceCmd<CancelAllianceRelationshipCmd, int64_t, Void> {
public:
    explicit CancelAllianceRelationshipCmd(int64_t allianceId)
        : AllianceCmd("Alliance.CancelRelationship", allianceId) {}

protected:
    void OnOkPartial() override;
};

/// Begins to end a relation, or agrees to it when the other alliance has begun. Gives when it ends; absent for at once.
class TerminateAllianceRelationshipCmd
    : public AllianceCmd<TerminateAllianceRelationshipCmd, int64_t, std::optional<DateTime>> {
public:
    explicit TerminateAllianceRelationshipCmd(int64_t allianceId)
        : AllianceCmd("Alliance.TerminateRelationship", allianceId) {}

protected:
    void OnOkPartial(const std::optional<DateTime>& terminationDate) override;
};

class CancelTerminateAllianceRelationshipCmd
    : public AllianceCmd<CancelTerminateAllianceRelationshipCmd, int64_t, Void> {
public:
    explicit CancelTerminateAllianceRelationshipCmd(int64_t allianceId)
        : AllianceCmd("Alliance.CancelTerminateRelationship", allianceId) {}

protected:
    void OnOkFull() override { OnOkPartial(); }
    void OnOkPartial() override;
};

/// What members should think of another alliance. `None` removes it.
class SetAllianceDiplomaticStatusCmd : public AllianceCmd<SetAllianceDiplomaticStatusCmd, DiplomaticStatus, Void> {
public:
    explicit SetAllianceDiplomaticStatusCmd(const Ref<DiplomaticStatus>& status)
        : AllianceCmd("Alliance.SetDiplomaticStatus", status) {}

protected:
    void OnOkPartial() override;
};

class AddAllianceKnownProposalInput : public Object {
    VANTREL_OBJECT(AddAllianceKnownProposalInput)
    KnownAllianceType Type{};
    bool IsFromAttackWindow = false;
};

/// Tells all alliances that this one looks for such a relation.
class AddAllianceKnownProposalCmd
    : public AllianceCmd<AddAllianceKnownProposalCmd, AddAllianceKnownProposalInput, KnownAllianceProposal> {
public:
    AddAllianceKnownProposalCmd(KnownAllianceType type, bool isFromAttackWindow);

protected:
    void OnOkPartial(const Ref<KnownAllianceProposal>& proposal) override;
};

class DeleteAllianceKnownProposalCmd : public AllianceCmd<DeleteAllianceKnownProposalCmd, Void, Void> {
public:
    DeleteAllianceKnownProposalCmd() : AllianceCmd("Alliance.DeleteKnownAllianceProposal") {}

protected:
    void OnOkPartial() override;
};

}
