#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "net/WrapperCmd.h"

namespace vantrel {

class SetVipStateContinuationInput : public Object {
    VANTREL_OBJECT(SetVipStateContinuationInput)
    bool Enabled = false;
};

/// Whether the item that opened the VIP level's time is bought again when that ends.
class SetVipStateContinuationCmd : public UserEditCmd<SetVipStateContinuationCmd, SetVipStateContinuationInput, Void> {
public:
    explicit SetVipStateContinuationCmd(bool enabled);

protected:
    void Validate(const UserReadGuard& user, const Ref<SetVipStateContinuationInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SetVipStateContinuationInput>& input) override;
};

class VipSupportConfirmCodeInput : public Object {
    VANTREL_OBJECT(VipSupportConfirmCodeInput)
    int32_t Code = 0;
};

/// Joins the VIP support with the code that the player was sent. The caller tells him that it was a wrong one.
class VipSupportConfirmCodeCmd : public UserEditCmd<VipSupportConfirmCodeCmd, VipSupportConfirmCodeInput, Void> {
public:
    explicit VipSupportConfirmCodeCmd(int32_t code);

protected:
    void Edit(UserEditGuard& user, const Ref<VipSupportConfirmCodeInput>& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<VipSupportConfirmCodeInput>& input) override;
    void HandleError(const Ref<vantrel::FaultDto>& fault) override;
};

class VipSupportSetRatingInput : public Object {
    VANTREL_OBJECT(VipSupportSetRatingInput)
    int32_t QualityRating = 0;
    String Message;
    std::optional<int64_t> DialogId;
    int32_t AgentId = 0;
};

/// What the player thinks of a conversation with his agent. Agent and rating are 0 when he doesn't say.
class VipSupportSetRatingCmd : public UserEditCmd<VipSupportSetRatingCmd, VipSupportSetRatingInput, Void> {
public:
    VipSupportSetRatingCmd(int32_t agentId, int32_t qualityRating, const String& message,
                           std::optional<int64_t> dialogId);

protected:
    void Validate(const UserReadGuard& user, const Ref<VipSupportSetRatingInput>& input) override;
};

/// The player sees the chat with his agent. The server learns of it with the next request.
class TrackLastVipChatMessageCmd : public WrapperCmd<TrackLastVipChatMessageCmd, Void, Void> {
public:
    TrackLastVipChatMessageCmd() : WrapperCmd("TrackLastVipChatMessageCmd") {}

    void Execute() override;
};

}
