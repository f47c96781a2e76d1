#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"

namespace vantrel {

class CreateCyborgInput : public Object {
    VANTREL_OBJECT(CreateCyborgInput)
    int64_t FriendUserId = 0;

    CreateCyborgInput() = default;
    explicit CreateCyborgInput(int64_t friendUserId) noexcept : FriendUserId(friendUserId) {}
};

/// Creates a cyborg from a friend in the player's laboratory. Cyborgs are troops.
class CreateCyborgCmd : public UserEditCmd<CreateCyborgCmd, CreateCyborgInput, Void> {
public:
    CreateCyborgCmd(int64_t friendUserId, bool autoHideInBunker)
        : UserEditCmd("CreateCyborg", New<CreateCyborgInput>(friendUserId)), _autoHideInBunker(autoHideInBunker) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<CreateCyborgInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CreateCyborgInput>& input) override;

private:
    const bool _autoHideInBunker;
};

/// Creates a cyborg that a friend receives. This has its own daily limit.
class CreateCyborgForUserCmd : public UserEditCmd<CreateCyborgForUserCmd, CreateCyborgInput, Void> {
public:
    explicit CreateCyborgForUserCmd(int64_t friendUserId)
        : UserEditCmd("CreateCyborgForUser", New<CreateCyborgInput>(friendUserId)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<CreateCyborgInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CreateCyborgInput>& input) override;
};

}
