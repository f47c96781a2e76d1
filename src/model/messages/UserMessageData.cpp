#include "model/messages/UserMessageData.h"

#include "base/Register.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GroupCounter, Object,
    FIELD(GroupId, "g"),
    FIELD(Count, "c"),
    FIELD(UnreadCount, "u"))

VANTREL_TYPE(RaidLocationMessageId, Object,
    FIELD(UserMessageId, "i"),
    FIELD(RaidLocationId, "r"))

VANTREL_TYPE(UserMessageData, Object,
    FIELD(NextMessageId, "i"),
    FIELD(MessagesSentToday, "s"),
    FIELD(SentUrlsInMessagesTimes, "t"),
    FIELD(SentForbiddenWordsTimes, "h"),
    FIELD(BattleReportLossesThreshold, "l"),
    FIELD(IgnoreSuccessIntelligenceDefence, "c"),
    FIELD(IgnoreSuccessTowerDefence, "f"),
    FIELD(IgnoreSuccessTowerGuardDefence, "x"),
    FIELD(DenyLowLevelUserSendMessage, "v"),
    FIELD(LastRatingWinnersMessageTime, "z"),
    FIELD(Messages, "m"),
    FIELD(DiplomaticAdviserBattleReportsTypes, "d"),
    FIELD(BlackList, "b"),
    FIELD(ConsumptionBonusBoostAutoRenewalMessageSent, "r"),
    FIELD(MessagesCountByGroup, "g"),
    FIELD(RaidLocationMessageIds, "o"))

/// Merges the mail that the server has sent (`other`) into this mail, and notifies the player about new messages.
/// Messages that the player has removed don't appear again.
void UserMessageData::Update(UserEditGuard& user, const Ref<UserMessageData>& other) {
    auto messages = Messages;
    // The server may not know yet that the player has removed some messages. Leave these out.
    auto newMessages = other->Messages;
    if (newMessages)
        newMessages =
            newMessages.Where([&](const auto& each) { return !user.Messages().WasRemoved(each->Header->Id); });
    // Merge the lists. UpdateAll() calls the last function for each new message.
    UpdatableUtils::UpdateAll(
        user, messages, newMessages, [](const Ref<Message>& message) { return message->Header->Id; },
        [](UserEditGuard& user, const auto& message) {
            message->CensorText();
            user.Messages().OnReceived(user, message);
        });
    UpdatableUtils::CopyMembers(*this, *other);
    Messages = messages;  // CopyMembers() has copied the server's list, so set the merged list again
    user.Messages().Update(user, MessagesCountByGroup, Messages);
    user.Messages().OnMessagesChanged.Enqueue();
}

}
