/*
 * Checks two small rules of the social services: which adviser group a message belongs to, and
 * whether a chat room shows an administrative message. Both tests build the data by hand, with
 * only the parts that matter, and compare the answers for inputs that differ in one respect.
 */
#include "extras/applications/SocialServices.h"

#include "core/AppModel.h"
#include "gtest/gtest.h"
#include "model/army/BattleResult.h"
#include "model/heroes/GeneralReports.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/UserChatSettings.h"

namespace vantrel {
namespace {

// Fills in just the type of the body. The tests add a result or a header themselves.
Ref<Message> Make(MessageTypeId type) {
    const auto message = New<Message>();
    message->Body = New<MessageBody>();
    message->Body->TypeId = type;
    return message;
}

TEST(VelmoraEngineMessageTraits, GroupsReportsByWhatTheyTell) {
    using enum AdviserTypeId;
    // These bodies hold no results, yet a `BattleResult` must still find its group. The last case
    // casts a plain number and must end in `None`.
    const std::pair<MessageTypeId, AdviserTypeId> cases[] = {
        {MessageTypeId::AllianceGlobalMessage, None},
        {MessageTypeId::BattleResult, Vantrel},
        {MessageTypeId::TroopsSentBack, Vantrel},
        {MessageTypeId::AllianceAchievementCompleted, None},
        {MessageTypeId::TeleportationTargetHasMoved, Vantrel},
        {MessageTypeId::CooperativeAttackCancelled, None},
        {MessageTypeId::AllianceDiplomaticEventStateTerminated, None},
        {MessageTypeId(12345), None},
    };
    for (const auto& [type, expected] : cases)
        EXPECT_EQ(VelmoraEngineMessageTraits().GetGroupId(*Make(type)), expected) << static_cast<int32_t>(type);

    const auto attackOnMonster = Make(MessageTypeId::BattleResult);
    attackOnMonster->Body->BattleResult = New<BattleResult>();
    attackOnMonster->Body->BattleResult->MonsterResult = New<GeneralsMonsterResult>();
    attackOnMonster->Body->BattleResult->AttackerUserId = AppModel::UserId();
    EXPECT_EQ(VelmoraEngineMessageTraits().GetGroupId(*attackOnMonster), Vantrel);

    // Has the same type as the report above, but its header refers to user 7. This moves it from
    // `Vantrel` to `Diplomatic`.
    const auto aboutAlly = Make(MessageTypeId::BattleResult);
    aboutAlly->Header = New<MessageHeader>();
    aboutAlly->Header->RefUserId = 7;
    EXPECT_EQ(VelmoraEngineMessageTraits().GetGroupId(*aboutAlly), Diplomatic);
}

TEST(SocialChatRoomValidator, TheSupportsRoomShowsNoEvents) {
    using enum AdministrativeChatMessageType;
    // The rooms differ only in the name and the last flag, so the different answers for
    // `UserMessage` come from the room and not from the settings.
    const ChatRoom support("v.1", 5, false, true), alliance("a.5", 5, false, false);
    const auto settings = New<UserChatSettings>();
    // Switches off one kind of event: the alliance's room then hides `TowersAdded` but still shows
    // `UserMessage`.
    settings->AllianceTowersAdded = false;
    const auto isVisible = [&](const ChatRoom& room, AdministrativeChatMessageType type) {
        return SocialChatRoomValidator().IsAdminMessageVisible(room, type, settings);
    };
    EXPECT_FALSE(isVisible(support, UserMessage));
    EXPECT_TRUE(isVisible(alliance, UserMessage));
    EXPECT_FALSE(isVisible(alliance, TowersAdded));
}

}
}
