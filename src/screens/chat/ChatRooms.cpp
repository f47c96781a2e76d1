#include "screens/chat/ChatRooms.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

std::optional<AllianceChatRoomId> ChatRooms::GetAllianceRoom(ChatTab tab) {
    switch (tab) {
    case ChatTab::Alliance: return AllianceChatRoomId::Common;
    case ChatTab::AllianceMain: return AllianceChatRoomId::Main;
    case ChatTab::AllianceTrusted: return AllianceChatRoomId::Trusted;
    default: return {};
    }
}

Ref<AllianceChatRoomData> ChatRooms::GetSettings(const UserReadGuard& user, std::optional<AllianceChatRoomId> room) {
    const auto rooms = room && user.Alliance().HasAlliance() ? user.Alliance().Chat().Rooms() : nullptr;
    return rooms ? rooms.GetValueOrDefault(static_cast<int32_t>(*room)) : nullptr;
}

/// Returns true if the player may read this room. The leader can read all rooms.
static bool MayRead(const UserReadGuard& user, AllianceChatRoomId roomId) {
    const auto room = ChatRooms::GetSettings(user, roomId);
    const auto rank = user.Alliance().UserRankId();
    return room && rank && (rank == AllianceMemberRankId::Leader || room->Admits(*rank));
}

/// Returns the rooms that the player can read.
List<ChatTab> ChatRooms::Available(const UserReadGuard& user) {
    const bool hasRooms = Features()->ChatRoomsEnabled;
    const bool hasAlliance = user.Alliance().UserInAlliance();
    auto tabs = List<ChatTab>{ChatTab::Global};
    if (hasRooms) tabs.Add(ChatTab::Regional);
    if (hasAlliance) tabs.Add(ChatTab::Alliance);
    if (hasAlliance && hasRooms)
        for (const auto tab : {ChatTab::AllianceMain, ChatTab::AllianceTrusted})
            if (MayRead(user, *GetAllianceRoom(tab))) tabs.Add(tab);
    if (user.VipSupport().HasUserJoined()) tabs.Add(ChatTab::Vip);
    return tabs;
}

String ChatRooms::GetBanText(TimeSpan remainingTime) {
    return FormatHelper::GetDateTimeString(
        remainingTime, DateFormatModes::Full,
        {.LongNames = true, .IncludeSeconds = remainingTime < TimeSpan::FromMinutes(1)});
}

Language ChatRooms::GetRegionalLanguage(const UserReadGuard& user) {
    const auto settings = user.ChatSettings().Get();
    const bool isChosen = settings && !String::IsNullOrEmpty(settings->SelectedRegionalChat);
    const auto language =
        LanguageHelper::GetLanguage(isChosen ? settings->SelectedRegionalChat : user.GameSettings().LocaleName());
    const auto& disabled = Features()->DisabledLanguages;
    return disabled && disabled.Contains(LanguageHelper::ToLocale(language)) ? Language::English : language;
}

String ChatRooms::GetId(const UserReadGuard& user, ChatTab tab) {
    const auto& chat = AppModel::Chat();
    switch (tab) {
    case ChatTab::Global: return chat.RadioRoomId();  // the chat server calls the global room "radio"
    case ChatTab::Regional: return chat.GetRegionalRoomId(GetRegionalLanguage(user));
    case ChatTab::Alliance: return chat.AllianceRoomId();
    case ChatTab::Vip: return chat.VipRoomId();
    default: break;
    }
    const auto alliance = user.Alliance().UserAllianceId();
    return alliance ? ChatManager::GetCustomAllianceRoomId(*alliance, *GetAllianceRoom(tab)) : String();
}

Ref<ChatRoom> ChatRooms::Get(const UserReadGuard& user, ChatTab tab) {
    const auto id = GetId(user, tab);
    return id.IsNull() ? nullptr : AppModel::Chat().GetRoom(id);
}

int32_t ChatRooms::GetUnreadCount(const UserReadGuard& user, ChatTab tab) {
    // The server remembers the last message from the VIP support that the player has read. The messages after it are
    // unread.
    if (tab == ChatTab::Vip) return user.VipSupport().GetUnreadMessagesCount();
    const auto room = Get(user, tab);
    return room ? room->Messages.Count([](const auto& message) { return !message->IsRead(); }) : 0;
}

ChatTab ChatRooms::GetWithMessages(const UserReadGuard& user, ChatTab tab) {
    const auto getTime = [&](ChatTab each) -> std::optional<DateTime> {
        const auto room = Get(user, each);
        if (!room || room->Messages.Count() == 0) return {};
        return room->Messages[room->Messages.Count() - 1]->Time;
    };
    if (!GetAllianceRoom(tab) || getTime(tab)) return tab;
    auto newest = tab;
    for (const auto other : Available(user))
        if (GetAllianceRoom(other) && getTime(other) > getTime(newest)) newest = other;
    return newest;
}

/// Returns true if the player has completed the quest that introduces alliances.
static bool HasCompletedAllianceQuest(const UserReadGuard& user) {
    const auto quest = user.Quests().GetStateByPrototype(FluentQuestId::JoinAlliance);
    return quest ? quest->StateId == QuestStateId::Completed
                 : user.Quests().HasCompletedAchievement(FluentQuestId::JoinAlliance);
}

bool ChatRooms::IsAnybodyTalking(const UserReadGuard& user) {
    const auto recently = AppModel::ServerTime().UtcNow() - TimeSpan::FromMinutes(3);
    return Available(user).Any([&](ChatTab tab) {
        const auto room = Get(user, tab);
        if (!room || room->Messages.Count() == 0) return false;
        const auto& last = *room->Messages[room->Messages.Count() - 1];
        return last.Time > recently && last.UserId != user.Id();
    });
}

/// If nobody is talking, returns the room with the newest message. Players who haven't completed the quest that
/// introduces alliances always get the common room of their alliance, or the global room if they have no alliance.
ChatTab ChatRooms::GetDefault(const UserReadGuard& user) {
    const bool hasAlliance = user.Alliance().UserInAlliance();
    if (!HasCompletedAllianceQuest(user)) return hasAlliance ? ChatTab::Alliance : ChatTab::Global;
    const auto now = AppModel::ServerTime().UtcNow();
    const auto available = Available(user);
    auto newest = ChatTab::Global;
    DateTime newestTime;
    for (const auto tab :
         {ChatTab::Alliance, ChatTab::AllianceMain, ChatTab::AllianceTrusted, ChatTab::Regional, ChatTab::Global}) {
        const auto room = available.Contains(tab) ? Get(user, tab) : nullptr;
        if (!room || room->Messages.Count() == 0) continue;
        const auto time = room->Messages[room->Messages.Count() - 1]->Time;
        // Prefer rooms where players are currently talking. In rooms of the alliance, this means the last 10 minutes,
        // in others the last hour.
        constexpr int32_t RecentMinutesInAlliance = 10, RecentMinutes = 60;
        const auto recentTime = TimeSpan::FromMinutes(GetAllianceRoom(tab) ? RecentMinutesInAlliance : RecentMinutes);
        // The global room is checked last, and recent messages aren't enough for it. Another room can have a newer
        // message, for example if the global one is 30 minutes old and the alliance's is 15 minutes old.
        if (tab != ChatTab::Global && now - time <= recentTime) return tab;
        if (time < newestTime) continue;
        newest = tab;
        newestTime = time;
    }
    return newest;
}

}
