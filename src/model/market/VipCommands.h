#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "net/WrapperCmd.h"

namespace vantrel {

class VipSupportConfirmCodeInput : public Object {
    VANTREL_OBJECT(VipSupportConfirmCodeInput)
    int32_t Code = 0;
};

/// Joins the VIP support with a code that the player has received. If the code is wrong, the caller shows the error.
class VipSupportConfirmCodeCmd : public UserEditCmd<VipSupportConfirmCodeCmd, VipSupportConfirmCodeInput, Void> {
public:
    explicit VipSupportConfirmCodeCmd(int32_t code);

protected:
    void Finish(UserEditGuard& user, const Ref<VipSupportConfirmCodeInput>& input) override;
    void HandleError(const Ref<vantrel::FaultDto>& fault) override;
};

class VipSupportSetRatingInput : public Object {
    VANTREL_OBJECT(VipSupportSetRatingInput)
    int32_t QualityRating = 0;
    String Message;
    std::optional<int64_t> DialogId;
    int32_t AgentId = 0;
};

/// Rates a conversation with the player's support agent. `qualityRating` is the number of stars. It is 0 if the player
/// hasn't chosen any, and `agentId` is 0 if the agent isn't known.
class VipSupportSetRatingCmd : public UserEditCmd<VipSupportSetRatingCmd, VipSupportSetRatingInput, Void> {
public:
    VipSupportSetRatingCmd(int32_t agentId, int32_t qualityRating, const String& message,
                           std::optional<int64_t> dialogId);

protected:
    void Validate(const UserReadGuard& user, const Ref<VipSupportSetRatingInput>& input) override;
};

/// Marks all messages in the chat with the support agent as read. The next request reports this to the server.
class TrackLastVipChatMessageCmd : public WrapperCmd<TrackLastVipChatMessageCmd, Void, Void> {
public:
    TrackLastVipChatMessageCmd() : WrapperCmd("TrackLastVipChatMessageCmd") {}

    void Execute() override;
};

}
