/*
 * Runs the chat against the game server: what is sent, how it comes back and how often ban
 * information is asked for. The client doesn't show a message when it is sent, but when the next
 * automatic refresh brings it. `Refresh` plays that part with a small command that carries just
 * the data the chat needs. The chat manager fills the request before the call and reads the answer
 * after it.
 */
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatGetBanInfoCmd.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRefresh.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSendMessageCmd.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

/// The members of an automatic refresh that the chat needs.
class RefreshInput : public Object {
    VANTREL_OBJECT(RefreshInput)
    int64_t KnownUserRevision = 0;
    DateTime KnownServerTime;
    bool IsForceRefresh = false;
    bool DenyLowLevelUserSendMessage = false;
    Ref<ChatRefreshRequest> ChatRefresh = New<ChatRefreshRequest>();
};
// The short names are the keys in the request, so they must match what the server reads.
VANTREL_TYPE(RefreshInput, Object,
    FIELD(KnownUserRevision, "r"),
    FIELD(KnownServerTime, "t"),
    FIELD(IsForceRefresh, "j"),
    FIELD(DenyLowLevelUserSendMessage, "v"),
    FIELD(ChatRefresh, "chat"))

class RefreshOutput : public Object {
    VANTREL_OBJECT(RefreshOutput)
    Ref<ChatRefreshResponse> ChatRefresh;
};
VANTREL_TYPE(RefreshOutput, Object, FIELD(ChatRefresh, "chat"))

class RefreshCmd : public GameCmd<RefreshCmd, RefreshInput, RefreshOutput> {
public:
    explicit RefreshCmd(const Ref<RefreshInput>& input) : GameCmd("AutoRefresh", input) {}
};

class ChatServerTest : public GameServerFixture {
protected:
    ChatServerTest() {
        const auto result = SignIn();
        chat.Init(result->ChatUsersPerRadioRoom, result->ChatUsersPerRegionalRoom, result->ChatMaxMessagesPerRoom);
    }

    /// Refreshes the chat. Waits until the names of the authors are loaded too.
    void Refresh() {
        bool isUpdated = false;
        // The subscription comes before the request, so that the update can't be missed. The
        // action has a name because `Unsubscribe` needs the same one.
        const Action<> onUpdated = [&] { isUpdated = true; };
        chat.OnChatUpdated.Subscribe(onUpdated);
        const auto input = New<RefreshInput>();
        input->KnownServerTime = AppModel::ServerTime().UtcNow();
        // Fills in the session, the last known message and the rooms, so it must run before the
        // request is sent.
        chat.AutorefreshStarting(*input->ChatRefresh);
        EXPECT_EQ(chat.AutorefreshSucceeded(Run(New<RefreshCmd>(input))->Response()->Output()->ChatRefresh).Count(), 0);
        Await([&] { return isUpdated; });
        // `onUpdated` refers to a local variable, so it mustn't stay subscribed after the return.
        chat.OnChatUpdated.Unsubscribe(onUpdated);
    }
    // Gives null for an unknown room as well as for one without messages.
    String LastText(const String& roomId) const {
        const auto room = chat.GetRoom(roomId);
        return room && room->Messages.Count() > 0 ? room->Messages.Last()->Text : nullptr;
    }

    ChatManager& chat = AppModel::Chat();
};

TEST_F(ChatServerTest, WhatIsSaidComesWithTheNextRefresh) {
    Refresh();
    const auto said = chat.GetRoom(chat.RadioRoomId())->Messages.First();
    EXPECT_FALSE(AppModel::UserNotes()[said->UserId]->SectorName.IsNull());
    Run(New<ChatSendMessageCmd>("Attack at dawn", chat.AllianceRoomId()));
    EXPECT_NE(LastText(chat.AllianceRoomId()), "Attack at dawn");
    Refresh();
    EXPECT_EQ(LastText(chat.AllianceRoomId()), "Attack at dawn");
    EXPECT_TRUE(chat.GetRoom(chat.AllianceRoomId())->Messages.Last()->IsRead());

    // Another player writes to the same room. That message arrives unread, while the player's own
    // message above is read at once.
    server.Post("chat", R"({"RoomId": "a.501", "UserId": 1002, "Text": "Too early"})");
    Refresh();
    const auto answer = chat.GetRoom(chat.AllianceRoomId())->Messages.Last();
    EXPECT_EQ(answer->Text, "Too early");
    EXPECT_FALSE(answer->IsRead());
}

TEST_F(ChatServerTest, ABanIsAskedForOnceAMinute) {
    const auto ask = [&] {
        return Run(New<ChatGetBanInfoCmd>(List<String>{chat.RadioRoomId()}))->Response()->Output() != nullptr;
    };
    EXPECT_TRUE(ask());
    EXPECT_FALSE(ask());
    const DateTime now = AppModel::ServerTime().UtcNow();
    // Two minutes are longer than the pause between questions, so the next one is allowed without
    // waiting.
    AppModel::ServerTime().SetUtcNow(now.AddMinutes(2));
    EXPECT_TRUE(ask());

    // The server refuses an empty text, and the chat keeps the reason as the ban information of
    // the room.
    Run(New<ChatSendMessageCmd>("", chat.AllianceRoomId()));
    EXPECT_EQ(chat.GetBanInfo(chat.AllianceRoomId())->Reason, "Empty or too long");
}

}
}
