#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class Hit;

class DragonRenameInput : public Object {
    VANTREL_OBJECT(DragonRenameInput)
    String Name;
};

/// Renames the dragon. The first time is free.
class DragonRenameCmd : public UserEditCmd<DragonRenameCmd, DragonRenameInput, Void> {
public:
    explicit DragonRenameCmd(const String& name);

protected:
    void Validate(const UserReadGuard& user, const Ref<DragonRenameInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<DragonRenameInput>& input) override;
    void Finish(UserEditGuard&, const Ref<DragonRenameInput>&) override { _payment.Report(); }

private:
    Payment _payment;
};

/// The player's dragon fights a monster. When the dragon has used all its hits, it must wait some hours for new ones.
/// This command buys new hits for gold, so that the dragon can go on at once.
class DragonBuyHitsCmd : public UserEditCmd<DragonBuyHitsCmd, Void, Void> {
public:
    DragonBuyHitsCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Finish(UserEditGuard&) override { _payment.Report(); }

private:
    Payment _payment;
};

class DragonRefreshMonsterOutput : public Object {
    VANTREL_OBJECT(DragonRefreshMonsterOutput)
    List<Ref<Hit>> Hits;  // null if the monster hasn't changed
    std::optional<DateTime> HitsRefreshTime;
    int32_t MonsterId = 0;
};

/// Requests the next monster if the current one is dead. Also gives the dragon new hits if its waiting time is over.
class DragonRefreshMonsterCmd : public UserEditCmd<DragonRefreshMonsterCmd, Void, DragonRefreshMonsterOutput> {
public:
    DragonRefreshMonsterCmd() : UserEditCmd("Dragon.RefreshMonster") {}

protected:
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<DragonRefreshMonsterOutput>& output) override;
};

}
