/*
 * Declares the commands that change who belongs to the alliance. The template arguments of
 * `AllianceCmd` are the command itself, its input and its output. The input is the id of the
 * affected player, or `Void` if the command concerns all requests. The constructor passes the
 * command's name and input to the base class, and the overridden handlers then apply the
 * successful result to the local data.
 */
#pragma once

#include "model/alliance/AllianceMembershipData.h"
#include "model/commands/AllianceCmd.h"

/// \file
/// Commands to accept, invite and remove members of the player's alliance.

namespace vantrel {

// Either field can be null, so the handlers check each one before they use it.
class AllianceInviteUserOutput : public Object {
    VANTREL_OBJECT(AllianceInviteUserOutput)
    Ref<AllianceInvitation> Invitation;
    Ref<AllianceMember> Member;  // set if the user had already asked to join and is now a member
};

class AllianceInviteUserCmd : public AllianceCmd<AllianceInviteUserCmd, int64_t, AllianceInviteUserOutput> {
public:
    explicit AllianceInviteUserCmd(int64_t userId) : AllianceCmd("Alliance.InviteUser", userId) {}

protected:
    void OnOkFull(const Ref<AllianceInviteUserOutput>& output) override;
    // Changes the local lists, unlike OnOkFull(), which only enqueues a notification.
    void OnOkPartial(const Ref<AllianceInviteUserOutput>& output) override;
};

class CancelAllianceInvitationCmd : public AllianceCmd<CancelAllianceInvitationCmd, int64_t, Void> {
public:
    explicit CancelAllianceInvitationCmd(int64_t userId) : AllianceCmd("Alliance.CancelInvitation", userId) {}

protected:
    void OnOkPartial() override;
};

// The output is the new member itself, so the handler can add it to the list without another
// request.
class AcceptAllianceRequestCmd : public AllianceCmd<AcceptAllianceRequestCmd, int64_t, AllianceMember> {
public:
    explicit AcceptAllianceRequestCmd(int64_t userId) : AllianceCmd("Alliance.AcceptRequest", userId) {}

protected:
    void OnOkPartial(const Ref<AllianceMember>& member) override;
};

class DeclineAllianceRequestCmd : public AllianceCmd<DeclineAllianceRequestCmd, int64_t, Void> {
public:
    explicit DeclineAllianceRequestCmd(int64_t userId) : AllianceCmd("Alliance.DeclineRequest", userId) {}

protected:
    void OnOkPartial() override;
};

class DeclineAllAllianceRequestsCmd : public AllianceCmd<DeclineAllAllianceRequestsCmd, Void, Void> {
public:
    DeclineAllAllianceRequestsCmd() : AllianceCmd("Alliance.DeclineAllRequests") {}

protected:
    void OnOkPartial() override;
};

// Has no output, so OnOkPartial() takes the id of the removed member from the request.
class RemoveFromAllianceCmd : public AllianceCmd<RemoveFromAllianceCmd, int64_t, Void> {
public:
    explicit RemoveFromAllianceCmd(int64_t userId) : AllianceCmd("Alliance.RemoveFromAlliance", userId) {}

protected:
    void OnOkPartial() override;
};

}
