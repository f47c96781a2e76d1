#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"

namespace vantrel {

/// Invites another player to become an ally. If the other player has already invited this player, they become allies at
/// once.
class ClanInviteCmd : public UserEditCmd<ClanInviteCmd, int64_t, Void> {
public:
    explicit ClanInviteCmd(int64_t userId) : UserEditCmd("Clan.Invite", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

/// Accepts another player's invitation to become allies.
class ClanAcceptCmd : public UserEditCmd<ClanAcceptCmd, int64_t, Void> {
public:
    explicit ClanAcceptCmd(int64_t userId) : UserEditCmd("Clan.Accept", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

/// Removes an ally, withdraws an invitation, or declines an invitation.
class ClanCancelCmd : public UserEditCmd<ClanCancelCmd, int64_t, Void> {
public:
    explicit ClanCancelCmd(int64_t userId) : UserEditCmd("Clan.Cancel", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

}
