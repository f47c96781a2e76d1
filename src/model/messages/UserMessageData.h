#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Message;
class UserEditGuard;

/// How many messages the server has for the player in one group of reports.
class GroupCounter : public Object {
    VANTREL_OBJECT(GroupCounter)
    int32_t GroupId = 0;
    int32_t Count = 0;
    int32_t UnreadCount = 0;
};

/// Which message told of which raid location.
class RaidLocationMessageId : public Object {
    VANTREL_OBJECT(RaidLocationMessageId)
    int64_t UserMessageId = 0;
    int64_t RaidLocationId = 0;
};

/// The player's mail.
class UserMessageData : public Object {
    VANTREL_OBJECT(UserMessageData)
    int64_t NextMesssageId = 0;  // of the next one added on this side
    int32_t MessagesSentToday = 0;
    int64_t SentUrlsInMessagesTimes = 0;
    int64_t SentForbiddenWordsTimes = 0;
    std::optional<int32_t> BattleReportLossesThreshold;
    bool IgnoreSuccessIntelligenceDefense = false;
    bool IgnoreSuccessTowerDefence = false;
    bool IgnoreSuccesTowerGuardDefense = false;
    bool DenyLowLevelUserSendMessage = false;
    std::optional<DateTime> LastRatingWinnersMessageTime;
    List<Ref<Message>> Messages;
    List<int32_t> DiplomaticAdviserBattleReportsTypes;
    List<int64_t> BlackList;  // whose letters the player refuses
    bool ConsumptionBonusBoostAutoRenewalMessageSent = false;
    List<Ref<GroupCounter>> MessagesCountByGroup;
    List<Ref<RaidLocationMessageId>> RaidLocationMessageIds;

    void Update(UserEditGuard& user, const Ref<UserMessageData>& other);
};

}
