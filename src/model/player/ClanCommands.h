#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"

namespace vantrel {

/// Invites another player into the player's clan. Whoever has invited the player becomes an ally at once.
class ClanInviteCmd : public UserEditCmd<ClanInviteCmd, int64_t, Void> {
public:
    explicit ClanInviteCmd(int64_t userId) : UserEditCmd("Clan.Invite", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

/// Accepts another player's invitation.
class ClanAcceptCmd : public UserEditCmd<ClanAcceptCmd, int64_t, Void> {
public:
    explicit ClanAcceptCmd(int64_t userId) : UserEditCmd("Clan.Accept", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

/// Drops an ally, takes an invitation back, or declines one.
class ClanCancelCmd : public UserEditCmd<ClanCancelCmd, int64_t, Void> {
public:
    explicit ClanCancelCmd(int64_t userId) : UserEditCmd("Clan.Cancel", userId) {}

protected:
    void Validate(const UserReadGuard& user, const int64_t& userId) override;
    void PreEdit(UserEditGuard& user, const int64_t& userId) override;
};

}
