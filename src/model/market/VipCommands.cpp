#include "model/market/VipCommands.h"

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

static constexpr int32_t MaxRatingMessageLength = 10'000;

VANTREL_TYPE(VipSupportConfirmCodeInput, Object, FIELD(Code, "c"))
VANTREL_TYPE(VipSupportSetRatingInput, Object,
    FIELD(QualityRating, "r"),
    FIELD(Message, "m"),
    FIELD(DialogId, "d"),
    FIELD(AgentId, "a"))

VipSupportConfirmCodeCmd::VipSupportConfirmCodeCmd(int32_t code)
    : UserEditCmd("VipSupport.ConfirmCode",
                  MakeInput<VipSupportConfirmCodeInput>([&](auto& input) { input.Code = code; })) {}

void VipSupportConfirmCodeCmd::Finish(UserEditGuard& user, const Ref<VipSupportConfirmCodeInput>&) {
    user.VipSupport().SetConfirmedCode(true);
    user.VipSupport().OnChange.Enqueue();
}

void VipSupportConfirmCodeCmd::HandleError(const Ref<vantrel::FaultDto>& fault) {
    if (fault->Code != static_cast<int32_t>(ErrorCode::VipSupport_InvalidCode)) UserEditCmd::HandleError(fault);
}

/// Creates a command that sends the player's rating of a conversation with the support staff.
VipSupportSetRatingCmd::VipSupportSetRatingCmd(int32_t agentId, int32_t qualityRating, const String& message,
                                               std::optional<int64_t> dialogId)
    : UserEditCmd("VipSupport.SetRating", MakeInput<VipSupportSetRatingInput>([&](auto& input) {
                      input.QualityRating = qualityRating;
                      input.Message = message;
                      input.DialogId = dialogId;
                      input.AgentId = agentId;
                  })) {}

/// Checks the length of the text with which the player rates the support staff.
void VipSupportSetRatingCmd::Validate(const UserReadGuard&, const Ref<VipSupportSetRatingInput>& input) {
    if (Utf16::Length(input->Message.ViewOrEmpty()) > MaxRatingMessageLength)
        throw ClientLogicException("Too long message.");
}

/// Stores that the player has read the chat with the VIP support up to its last message. This command sends no request
/// itself: the game adds the id of this message to its next request. Changes nothing if the player has no VIP support.
void TrackLastVipChatMessageCmd::Execute() {
    Begin();
    const auto room = AppModel::Chat().GetVipRoom();
    if (room && room->Messages.Count() > 0) {
        const int64_t lastMessageId = room->Messages.Last()->Id;
        auto user = AppModel::EditUser();
        if (user.VipSupport().HasData() && user.VipSupport().LastVipChatMessageId() != lastMessageId) {
            user.VipSupport().SetLastVipChatMessageId(lastMessageId);
            user.VipSupport().OnChange.Enqueue();
        }
    }
    End(/*isOk=*/true);
}

}
