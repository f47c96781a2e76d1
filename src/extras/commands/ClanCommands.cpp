#include "extras/commands/ClanCommands.h"

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ClanWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserClanData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

static bool HasInvitation(const ClanWrapper& clan, int64_t userId) {
    return clan.GetInvitations().Any([&](const auto& each) { return each->InviterUserId == userId; });
}

/// Adds another player to the clan, which is the player's personal list of allies. `state` says if the other player is
/// already an ally or only invited. Returns false and changes nothing if the clan already contains the other player.
static bool TryAddMember(ClanWrapper& clan, int64_t userId, ClanMemberState state) {
    if (clan.GetMember(userId)) return false;
    const auto member = New<ClanMember>();
    member->UserId = userId;
    member->State = state;
    clan.AddMember(member);
    return true;
}

/// Accepts the invitation of a player, so that this player becomes an ally. Returns the action that undoes this.
static Action<UserEditGuard&> AcceptInvitation(UserEditGuard& user, int64_t userId) {
    const auto invitation = user.Clan().RemoveInvitation(userId);
    const bool isAdded = TryAddMember(user.Clan(), userId, ClanMemberState::Normal);
    user.Stats().UpdateClanMembers();
    return [=](UserEditGuard& user) {
        if (isAdded) user.Clan().RemoveMember(userId);
        user.Clan().AddInvitation(invitation);
        user.Stats().UpdateClanMembers();
    };
}

/// Throws if the player can't invite another player (`userId`) to the clan, which is the player's personal list of
/// allies. If the other player has already invited this player, the two become allies at once. This requires a free
/// place in the clan. An invitation that must still be answered requires none.
void ClanInviteCmd::Validate(const UserReadGuard& user, const int64_t& userId) {
    const auto& clan = user.Clan();
    const bool becomesAllyAtOnce = HasInvitation(clan, userId) && !clan.GetMember(userId);
    if (becomesAllyAtOnce && clan.MembersCount() >= user.RawGameData()->ConstructionData->NumberOfAllies)
        throw ClientLogicException(ErrorCode::Alliance_MembersLimitReached, "Clan members limit is reached.");
    if (!AppModel::UserNotes().Contains(userId)) throw ClientLogicException("Invited user not found.");
}

void ClanInviteCmd::PreEdit(UserEditGuard& user, const int64_t& userId) {
    if (HasInvitation(user.Clan(), userId))
        AddUndo(AcceptInvitation(user, userId));
    else if (TryAddMember(user.Clan(), userId, ClanMemberState::Invited))
        AddUndo([userId](UserEditGuard& user) { user.Clan().RemoveMember(userId); });
}

void ClanAcceptCmd::Validate(const UserReadGuard& user, const int64_t& userId) {
    if (!HasInvitation(user.Clan(), userId))
        throw ClientLogicException(ErrorCode::Alliance_InvitationNotFound, "Invitation not found.");
}

void ClanAcceptCmd::PreEdit(UserEditGuard& user, const int64_t& userId) { AddUndo(AcceptInvitation(user, userId)); }

void ClanCancelCmd::Validate(const UserReadGuard&, const int64_t& userId) {
    if (!AppModel::UserNotes().Contains(userId))
        throw ClientLogicException(Format("User with id {0} is not found.", userId));
}

/// Removes an ally, withdraws the player's invitation to this user, or declines the user's invitation.
void ClanCancelCmd::PreEdit(UserEditGuard& user, const int64_t& userId) {
    // Each function returns null if there was nothing to remove.
    const auto member = user.Clan().RemoveMember(userId);
    const auto invitation = user.Clan().RemoveInvitation(userId);
    AddUndo([=](UserEditGuard& user) {
        if (member) user.Clan().AddMember(member);
        if (invitation) user.Clan().AddInvitation(invitation);
    });
}

}
