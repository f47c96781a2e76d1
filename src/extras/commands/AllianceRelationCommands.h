#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/commands/AllianceCmd.h"

/// \file
/// Commands for the relations between the player's alliance and others. The server checks the rules. Actions of the
/// other alliances arrive with the next refresh of the alliance.

namespace vantrel {

class InitiateAllianceRelationshipInput : public Object {
    VANTREL_OBJECT(InitiateAllianceRelationshipInput)
    int64_t AllianceId = 0;
    KnownAllianceType Type{};
    bool IsFromAttackWindow = false;
};

/// Offers a relation, such as a war, to another alliance.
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

/// Declines an offer of the other alliance, or withdraws the offer of the player's alliance.
class CancelAllianceRelationshipCmd : public AllianceCmd<CancelAllianceRelationshipCmd, int64_t, Void> {
public:
    explicit CancelAllianceRelationshipCmd(int64_t allianceId)
        : AllianceCmd("Alliance.CancelRelationship", allianceId) {}

protected:
    void OnOkPartial() override;
};

/// Ends a relation. If the other alliance has already asked for this, the command agrees to it. The response contains
/// the date on which the relation ends, or null if it has ended at once.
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

/// Marks another alliance as a friend or an enemy, as information for the members. `None` removes the mark.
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

/// Publishes that the alliance is looking for this kind of relation.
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
