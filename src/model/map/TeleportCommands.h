#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"

namespace vantrel {

class MapPos;
class UserBmiData;

class TeleportInput : public Object {
    VANTREL_OBJECT(TeleportInput)
    int64_t TargetUserId = 0;
    Ref<MapPos> KnownTargetMapPos;
    bool IsRandom = false;
};
class TeleportOutput : public Object {
    VANTREL_OBJECT(TeleportOutput)
    Ref<UserBmiData> Item;  // the item that was used
    Ref<MapPos> NewMapPos;
};
/// Moves the player's base to another place on the first version of the map. The base is on its way until the server
/// completes the move.
class TeleportCmd : public UserEditCmd<TeleportCmd, TeleportInput, TeleportOutput> {
public:
    /// Moves the base to the place of an inactive player. On this version of the map, these are the only places that
    /// the player can choose. Fails if the inactive player's base is no longer at the known position.
    TeleportCmd(int64_t targetUserId, const Ref<MapPos>& knownTargetMapPos);
    explicit TeleportCmd(bool isRandom);

protected:
    void Validate(const UserReadGuard& user, const Ref<TeleportInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<TeleportInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<TeleportInput>& input, const Ref<TeleportOutput>& output) override;
};

class TeleportV2Input : public Object {
    VANTREL_OBJECT(TeleportV2Input)
    bool IsRandom = false;
    Ref<MapPos> TargetPos;
};
class TeleportV2Output : public Object {
    VANTREL_OBJECT(TeleportV2Output)
    Ref<UserBmiData> Item;
};
/// Moves the player's base to any free place on the second version of the map. The player's outposts are put into
/// storage.
class TeleportV2Cmd : public UserEditCmd<TeleportV2Cmd, TeleportV2Input, TeleportV2Output> {
public:
    TeleportV2Cmd(const Ref<MapPos>& targetPos, bool isRandom);

protected:
    void Validate(const UserReadGuard& user, const Ref<TeleportV2Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<TeleportV2Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<TeleportV2Input>& input, const Ref<TeleportV2Output>& output) override;
};

}
