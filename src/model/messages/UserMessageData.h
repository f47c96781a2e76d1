#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Message;
class UserEditGuard;

/// The number of messages in one group of the player's mail, as the server counts them.
class GroupCounter : public Object {
    VANTREL_OBJECT(GroupCounter)
    int32_t GroupId = 0;
    int32_t Count = 0;
    int32_t UnreadCount = 0;
};

/// The id of the message in the player's mail that is about a raid location.
class RaidLocationMessageId : public Object {
    VANTREL_OBJECT(RaidLocationMessageId)
    int64_t UserMessageId = 0;
    int64_t RaidLocationId = 0;
};

/// The player's mail.
class UserMessageData : public Object {
    VANTREL_OBJECT(UserMessageData)
    int64_t NextMessageId = 0;  // id of the next message that the client adds
    int32_t MessagesSentToday = 0;
    int64_t SentUrlsInMessagesTimes = 0;
    int64_t SentForbiddenWordsTimes = 0;
    std::optional<int32_t> BattleReportLossesThreshold;
    bool IgnoreSuccessIntelligenceDefence = false;
    bool IgnoreSuccessTowerDefence = false;
    bool IgnoreSuccessTowerGuardDefence = false;
    bool DenyLowLevelUserSendMessage = false;
    std::optional<DateTime> LastRatingWinnersMessageTime;
    List<Ref<Message>> Messages;
    List<int32_t> DiplomaticAdviserBattleReportsTypes;
    List<int64_t> BlackList;  // ids of users whose letters are blocked
    bool ConsumptionBonusBoostAutoRenewalMessageSent = false;
    List<Ref<GroupCounter>> MessagesCountByGroup;
    List<Ref<RaidLocationMessageId>> RaidLocationMessageIds;

    void Update(UserEditGuard& user, const Ref<UserMessageData>& other);
};

}
