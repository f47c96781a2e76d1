/*
 * Changes the client's lists of members, invitations and join requests after the server has
 * carried out a member command. The partial handlers do this inside EditAlliance(), through the
 * alliance's membership wrapper. Entries to add come from the response. Entries to remove are
 * found by user id, except when all requests are declined at once.
 */
#include "model/alliance/AllianceMemberCommands.h"

#include "model/alliance/AllianceNotifications.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/messages/NotificationWrapper.h"

namespace vantrel {

VANTREL_TYPE(AllianceInviteUserOutput, Object,
    FIELD(Invitation, "i"),
    FIELD(Member, "m"))

void AllianceInviteUserCmd::OnOkFull(const Ref<AllianceInviteUserOutput>& output) {
    // A null output still leads to the notification here, whereas OnOkPartial() ignores a null
    // output.
    if (output && output->Member) return;  // the user had asked to join and is now a member
    WaitForUser().Notifications().Enqueue(New<AllianceInvitationSentNotification>());
}

/// Adds the sent invitation to the alliance's list. If the invited player had already asked to join, adds the player as
/// a member instead.
void AllianceInviteUserCmd::OnOkPartial(const Ref<AllianceInviteUserOutput>& output) {
    if (!output) return;
    EditAlliance([&](UserEditGuard& user) {
        auto& membership = user.Alliance().Membership();
        if (output->Invitation) {
            membership.AddInvitation(output->Invitation);
            user.Notifications().Enqueue(New<AllianceInvitationSentNotification>());
        }
        // This isn't an `else` branch: the invitation and the member are handled independently.
        // Removing the request keeps the new member from also being listed as someone who is
        // waiting for an answer.
        if (output->Member) {
            membership.RemoveRequestReceived(output->Member->UserId);
            membership.AddMember(output->Member);
        }
    });
}

void CancelAllianceInvitationCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Membership().RemoveInvitation(Request()->Value); });
}

void AcceptAllianceRequestCmd::OnOkPartial(const Ref<AllianceMember>& member) {
    EditAlliance([&](UserEditGuard& user) {
        // The request is removed even if the response contains no member, because it has been
        // answered in any case.
        user.Alliance().Membership().RemoveRequestReceived(Request()->Value);
        if (member) user.Alliance().Membership().AddMember(member);
    });
}

void DeclineAllianceRequestCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Membership().RemoveRequestReceived(Request()->Value); });
}

void DeclineAllAllianceRequestsCmd::OnOkPartial() {
    EditAlliance([](UserEditGuard& user) { user.Alliance().Membership().RemoveAllRequestReceived(); });
}

void RemoveFromAllianceCmd::OnOkPartial() {
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Membership().RemoveMember(Request()->Value); });
}

}
