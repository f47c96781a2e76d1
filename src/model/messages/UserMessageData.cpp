#include "model/messages/UserMessageData.h"

#include "base/Register.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GroupCounter, Object, "Assets.Core.Model.Gameplay.Messages.GroupCounter",
    FIELD(GroupId, "g"),
    FIELD(Count, "c"),
    FIELD(UnreadCount, "u"))

VANTREL_TYPE(RaidLocationMessageId, Object, "Assets.Core.Model.Gameplay.Messages.RaidLocationMessageId",
    FIELD(UserMessageId, "i"),
    FIELD(RaidLocationId, "r"))

VANTREL_TYPE(UserMessageData, Object, "Assets.Core.Model.Gameplay.Messages.UserMessageData",
    FIELD(NextMesssageId, "i"),
    FIELD(MessagesSentToday, "s"),
    FIELD(SentUrlsInMessagesTimes, "t"),
    FIELD(SentForbiddenWordsTimes, "h"),
    FIELD(BattleReportLossesThreshold, "l"),
    FIELD(IgnoreSuccessIntelligenceDefense, "c"),
    FIELD(IgnoreSuccessTowerDefence, "f"),
    FIELD(IgnoreSuccesTowerGuardDefense, "x"),
    FIELD(DenyLowLevelUserSendMessage, "v"),
    FIELD(LastRatingWinnersMessageTime, "z"),
    FIELD(Messages, "m"),
    FIELD(DiplomaticAdviserBattleReportsTypes, "d"),
    FIELD(BlackList, "b"),
    FIELD(ConsumptionBonusBoostAutoRenewalMessageSent, "r"),
    FIELD(MessagesCountByGroup, "g"),
    FIELD(RaidLocationMessageIds, "o"))

/// Updates the player's mail from a newer version that the server has sent. Notifies the player about new messages.
/// Messages that the player has removed meanwhile don't appear again.
void UserMessageData::Update(UserEditGuard& user, const Ref<UserMessageData>& other) {
    auto messages = Messages;
    // Leave out messages that the player has removed. The server's list may still contain them if it is older.
    auto newMessages = other->Messages;
    if (newMessages)
        newMessages =
            newMessages.Where([&](const auto& each) { return !user.Messages().WasRemoved(each->Header->Id); });
    UpdatableUtils::UpdateAll(
        user, messages, newMessages, [](const Ref<Message>& message) { return message->Header->Id; },
        [](UserEditGuard& user, const auto& message) {
            message->CensorText();
            user.Messages().OnReceived(user, message);
        });
    UpdatableUtils::CopyMembers(*this, *other);
    Messages = messages;  // restores the merged list, which CopyMembers() has replaced
    user.Messages().Update(user, MessagesCountByGroup, Messages);
    user.Messages().OnMessagesChanged.Enqueue();
}

}
