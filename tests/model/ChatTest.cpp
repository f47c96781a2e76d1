/*
 * Feeds the chat manager with invented server answers and checks the rooms, read marks, notices
 * and texts that it makes of them. A round consists of `Request`, in which the manager says what
 * it knows and which rooms it wants, and `Answer`, which passes it a response with a session and
 * the last known message. The results are compared as short texts, such as "1 2* " for a read and
 * an unread message. Other tests cover the wording of events and the settings that must survive a
 * refresh until they are sent.
 */
#include "base/text/Format.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRefresh.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/ServerNotification.h"
#include "model/messages/UserChatSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizerWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int64_t Me = 12345;

class ChatTest : public PlayerFixture {
protected:
    ChatTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(0));
    }
    // `Speak` installs a localizer for the whole program, so it is taken out again before the next
    // test.
    ~ChatTest() override { Localizer::Init(nullptr); }

    void Start(const char* alliance, const List<String>& parameters = {"alliance_admin_messages_enabled"}) {
        SignInResultDto result;
        result.SignInParameters = parameters;
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
        // Player 66 is on the black list. The doubled braces are literal ones for `Format`.
        SignIn(Format(R"({{"MessageData":{{"BlackList":[66]}},"AllianceData":{0}}})", alliance).View().data(), Me);
        // The client knows these players, so it needn't ask the server for their names.
        for (const int64_t id : {int64_t(1), int64_t(2), Me}) {
            const auto note = New<UserNote>();
            note->Id = id;
            AppModel::UserNotes().Update(note);
        }
        // With 1000 players to a radio room, player 12345 is in the thirteenth, hence `m.13` in
        // the tests. The last number lets a room keep 5 messages.
        chat.Init(1000, 0, 5);
    }
    /// Returns the session, the last known message and the rooms of the next request, without the regional rooms.
    static std::string Request() {
        ChatRefreshRequest request;
        // This call also tells the manager that a request is on its way, so `Request` isn't a mere
        // query and its place between the answers matters.
        AppModel::Chat().AutorefreshStarting(request);
        std::string text = Format("{0} {1}:", request.SessionId, request.KnownMessageId).View().data();
        for (const auto& room : request.RoomIds)
            if (!room.StartsWith("r.")) text += Format(" {0}", room).View();
        return text;
    }
    // Returns the notices found in the answer. The next request repeats `session` and `known`, but
    // with session 0 if rooms have been added in between.
    static List<Ref<ServerNotification>> Answer(int64_t session, int64_t known, const std::string& updates) {
        const auto json =
            Format(R"({{"SessionId":{0},"KnownMessageId":{1},"RoomUpdates":[{2}]}})", session, known, updates);
        return AppModel::Chat().AutorefreshSucceeded(FromNames<ChatRefreshResponse>(json));
    }
    /// Returns the ids of the messages in a room. Unread messages have a "*".
    static std::string Room(const char* id) {
        const auto room = AppModel::Chat().GetRoom(id);
        // An unknown room gives "none", while a known room without messages gives an empty text.
        if (!room) return "none";
        std::string text;
        for (const auto& message : room->Messages)
            text += std::to_string(message->Id) + (message->IsRead() ? " " : "* ");
        return text;
    }

    static Ref<LocalizerWrapper> Speak(const Dictionary<String, String>& texts) {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        english->AppendStrings(texts);
        Localizer::Init(english);
        return english;
    }

    ChatManager& chat = AppModel::Chat();
};

TEST_F(ChatTest, AsksForTheRoomsOfThePlayer) {
    Start(
        R"({"AllianceId":4711,"RankId":80,
            "AllianceChatRooms":{"-1":{"AllowedRanks":[80,1000]},"0":{},"1":{"AllowedRanks":[10]}}})");
    // Rank 80 is allowed in room -1 but not in room 1, and room 0 names no ranks. `z.Common` is
    // therefore the only `z.` room requested.
    EXPECT_EQ(Request(), "0 0: m.13 n u.12345 v.12345 an.4711 z.Common.4711 a.4711");
    EXPECT_EQ(chat.GetRegionalRoomId(Language::German), "r.de-DE.1");
    // Room ids are compared without regard to case, and a regional room counts as a radio room
    // too.
    EXPECT_TRUE(chat.IsRadioRoom("R.DE-de.1"));
    EXPECT_EQ(chat.GetCustomAllianceRoomId(4711, AllianceChatRoomId::Trusted), "z.Trusted.4711");
    // A size of 0 leaves the radio room as it was.
    chat.Init(0, 0, 5);
    EXPECT_EQ(chat.RadioRoomId(), "m.13");

    // The player is only invited, then leaves.
    const auto& alliance = AppModel::EditUser().RawGameData()->AllianceData;
    alliance->RankId = AllianceMemberRankId::Invited;
    // The raw data was changed directly, so the rooms must be worked out again. An invited player
    // loses the `an.` and `a.` rooms but keeps `z.Common`.
    chat.UpdateAllianceRoomIds();
    EXPECT_EQ(Request(), "0 0: m.13 n u.12345 v.12345 z.Common.4711");
    alliance->AllianceId = std::nullopt;
    chat.UpdateAllianceRoomIds();
    EXPECT_EQ(Request(), "0 0: m.13 n u.12345 v.12345");
    EXPECT_TRUE(chat.AllianceRoomId().IsNull());
}

TEST_F(ChatTest, KeepsTheNewestAndMarksWhatOthersWrote) {
    Start("{}");
    Request();
    // Message 2 comes from the blocked player 66 and is dropped. The first messages of a session
    // count as read.
    Answer(
        7, 3,
        R"({"RoomId":"m.13","Messages":[{"Id":1,"UserId":1},{"Id":2,"UserId":66},{"Id":3,"UserId":2}],
            "RoomData":{"a":"b"}})");
    EXPECT_EQ(Room("M.13"), "1 3 ");
    EXPECT_EQ(Request(), "7 3: m.13 n u.12345 v.12345");
    // These four would make six messages, one more than the room keeps, so message 1 goes. Message
    // 5 is the player's own and is read from the start.
    Answer(
        7, 8,
        R"({"RoomId":"m.13",
            "Messages":[{"Id":4,"UserId":1},{"Id":5,"UserId":12345},{"Id":6,"UserId":1},{"Id":8,"UserId":2}]})");
    EXPECT_EQ(Room("m.13"), "3 4* 5 6* 8* ");
    chat.ReadMessage(*chat.GetRoom("m.13")->Messages[1]);
    EXPECT_EQ(Room("m.13"), "3 4 5 6* 8* ");
    // The second answer had no `RoomData`, so the old value stays.
    EXPECT_EQ(chat.GetRoom("m.13")->RoomData["a"], "b");

    Request();
    // A room obtained earlier keeps its 5 messages: clearing must not empty what a caller may
    // still hold.
    const auto before = chat.GetRoom("m.13");
    Answer(7, 10, R"({"RoomId":"m.13","Messages":[{"Id":9,"ClearRoom":true},{"Id":10,"UserId":1}]})");
    EXPECT_EQ(Room("m.13"), "10* ");
    EXPECT_EQ(before->Messages.Count(), 5);
    Request();
    // This answer belongs to another session.
    Answer(8, 11, R"({"RoomId":"v.12345","Messages":[{"Id":11,"UserId":1}]})");
    // A new session empties the rooms of the old one, and what it brings counts as read.
    EXPECT_EQ(Room("m.13"), "");
    EXPECT_EQ(Room("v.12345"), "11 ");
}

TEST_F(ChatTest, JoiningAnAllianceKeepsTheChat) {
    Start("{}");
    Request();
    Answer(7, 1, R"({"RoomId":"m.13","Messages":[{"Id":1,"UserId":1}]})");
    Request();
    {
        const auto& alliance = AppModel::EditUser().RawGameData()->AllianceData;
        alliance->AllianceId = 5;
        alliance->RankId = AllianceMemberRankId::Recruit;
    }
    chat.UpdateAllianceRoomIds();  // The client is still waiting for the answer.
    Answer(7, 2, R"({"RoomId":"m.13","Messages":[{"Id":2,"UserId":1}]})");
    // The answer belongs to the request sent before the player joined. It still counts, and its
    // message is added as usual.
    EXPECT_EQ(Room("m.13"), "1 2* ");
    // Session 0 requests all messages, because there are new rooms.
    EXPECT_EQ(Request(), "0 2: m.13 n u.12345 v.12345 an.5 a.5");
}

TEST_F(ChatTest, WhoComesBackToAnAllianceMissesNothing) {
    Start(R"({"AllianceId":5,"RankId":80})");
    const auto join = [this](std::optional<int64_t> allianceId) {
        AppModel::EditUser().RawGameData()->AllianceData->AllianceId = allianceId;
        chat.UpdateAllianceRoomIds();
    };
    Request();
    Answer(7, 1, R"({"RoomId":"a.5","Messages":[{"Id":1,"UserId":1}]})");
    Request();
    join(std::nullopt);
    Answer(7, 2, R"({"RoomId":"a.5","Messages":[{"Id":2,"UserId":1}]})");  // This is the answer to an earlier request.
    EXPECT_EQ(Room("a.5"), "none");
    join(5);
    // Message 2 wasn't stored while the player was away, although 2 is now the last known id. Only
    // session 0 makes the server send it again.
    EXPECT_EQ(Request(), "0 2: m.13 n u.12345 v.12345 an.5 a.5");
}

TEST_F(ChatTest, TellsWhatHappenedWhereThePlayerWantsIt) {
    Start(R"({"AllianceId":5,"RankId":80})");
    const auto settings = New<UserChatSettings>();
    settings->RadioTowersAdded = true;
    settings->AllianceTowersAdded = false;
    AppModel::EditUser().ChatSettings().Update(settings);
    Request();
    Answer(7, 2, R"({"RoomId":"m.13","Messages":[{"Id":1,"UserId":1,"Time":1000},{"Id":4,"UserId":1,"Time":4000}]},
        {"RoomId":"n",
         "Messages":[
             {"Id":2,"Time":2000,"AdministrativeMessage":{"Type":34}},
             {"Id":3,"Time":1000,"AdministrativeMessage":{"Type":33}},
             {"Id":5,"Time":5000,"AdministrativeMessage":{"Type":30}}]})");
    // Event 2 goes to the radio room only, event 5 to the alliance room only and event 3 to both.
    // The order is by time and not by id: event 3 has the time of message 1 and follows it, before
    // event 2.
    EXPECT_EQ(Room("m.13"), "1 3 2 4 ");
    EXPECT_EQ(Room("a.5"), "3 5 ");
    EXPECT_EQ(Room("v.12345"), "none");
    // This list keeps all three events, whatever the rooms show.
    EXPECT_EQ(chat.GetAdminMessages().Count(), 3);
    Answer(7, 3, R"({"RoomId":"v.12345","Messages":[{"Id":6,"UserId":1,"Time":6000}]})");
    EXPECT_EQ(Room("v.12345"), "6 ") << "The support's room must not show events";
}

/// The room already has messages, so the events are inserted between them.
TEST_F(ChatTest, EventsOfTheSameTimeKeepTheirOrder) {
    Start(R"({"AllianceId":5,"RankId":80})");
    Request();
    Answer(7, 2, R"({"RoomId":"m.13","Messages":[{"Id":1,"UserId":1,"Time":1000},{"Id":5,"UserId":1,"Time":5000}]},
        {"RoomId":"n",
         "Messages":[
             {"Id":2,"Time":2000,"AdministrativeMessage":{"Type":35}},
             {"Id":3,"Time":2000,"AdministrativeMessage":{"Type":35}},
             {"Id":4,"Time":2000,"AdministrativeMessage":{"Type":35}}]})");
    // Putting each event in front of those with the same time would give 4 3 2, so an event goes
    // behind its equals.
    EXPECT_EQ(Room("m.13"), "1 2 3 4 5 ");
}

TEST_F(ChatTest, CleansWhatPlayersHaveWritten) {
    Start("{}");
    Request();
    const std::string text(2000, 'x');
    Answer(7, 2, R"({"RoomId":"m.13","Messages":[{"Id":1,"UserId":1,"UserName":"Ann\nSystem","Text":")" + text +
                     R"("},{"Id":2,"UserId":2,"UserName":""}]},
                    {"RoomId":"n","Messages":[{"Id":3,"AdministrativeMessage":{"Type":4,"AllianceNameA":"A\nB"}}]})");
    const auto messages = chat.GetRoom("m.13")->Messages;
    // The text is cut to its first 1024 characters. In names, a line break becomes a space, and an
    // empty name stays empty.
    EXPECT_EQ(messages[0]->Text, text.substr(0, 1024));
    EXPECT_EQ(messages[0]->UserName, "Ann System");
    EXPECT_EQ(messages[1]->UserName, "") << "The client shows the name from the player's public data instead";
    EXPECT_EQ(chat.GetAdminMessages()[0]->AdministrativeMessage->AllianceNameA, "A B");
}

TEST_F(ChatTest, ANoticeThatCannotBeReadHarmsNoOther) {
    Speak({{"allianceChat-city-upgradeFinished", "city {0}"}});
    Start(R"({"AllianceId":5,"RankId":80})");
    Request();
    // The text "oops" isn't JSON and gives no notice, but the rest of the answer is still used.
    // One message can also carry several notices in `n`.
    const auto notices =
        Answer(7, 9, R"({"RoomId":"u.12345","Messages":[{"Id":1,"Text":"oops"},{"Id":2,"Text":"{\"t\":1,\"i\":77}"}]},
            {"RoomId":"an.5",
             "Messages":[{"Id":3,"Text":"{\"n\":[{\"t\":6},{\"t\":5,\"d\":{\"l\":2}},{\"t\":5,\"d\":{\"l\":3}}]}"}]},
            {"RoomId":"m.13","Messages":[{"Id":9,"UserId":1}]})");
    ASSERT_EQ(notices.Count(), 2);
    EXPECT_EQ(notices[0]->LocationId, 77);
    EXPECT_EQ(Room("m.13"), "9 ");
    // The two notices of type 5 become messages in the alliance room. Their ids are negative,
    // unlike those in the answer, and `l` fills the text: 3 gives "city 3".
    EXPECT_EQ(Room("a.5"), "-4 -5 ");
    EXPECT_EQ(chat.GetRoom("a.5")->Messages[1]->Text, "city 3");
}

TEST_F(ChatTest, PutsEventsInWordsWithTheNamesItKnows) {
    // An argument with `“*”` adds its quoted part only if there is a value, so a tower without a
    // name adds nothing at the end.
    Speak({{"common-administrativeMessage-warCanceled", "{0}/{1}"},
           {"common-administrativeMessage-towerOccupied", "{0} {1} {2} {3} {4}{5: “*”}"},
           {"common-administrativeMessage-towerOccupied3", "3 {0} {1} {2} {3}{4: “*”}"},
           {"common-administrativeMessage-chatBan", "{0}: {1}"}});
    Start("{}");
    const auto alliance = New<AllianceNote>();
    alliance->Id = 8;
    alliance->Name = "Eight";
    AppModel::AllianceNotes().Update(alliance);
    const auto text = [](const char* message) {
        const auto told = FromNames<AdministrativeChatMessage>(message);
        return ChatManager::GetAdministrativeMessage(told);
    };
    // A name that is empty or absent is looked up by id, which finds "Eight" for 8 and nothing for
    // 9. A name in the message itself wins, as the next line shows.
    EXPECT_EQ(text(R"({"Type":4,"AllianceA":8,"AllianceB":9,"AllianceNameA":""})"), "Eight/");
    EXPECT_EQ(text(R"({"Type":4,"AllianceA":8,"AllianceB":9,"AllianceNameA":"A","AllianceNameB":"B"})"), "A/B");
    EXPECT_EQ(
        text(
            R"({"Type":10,"AllianceA":8,"AllianceB":9,"AllianceNameA":"A","AllianceNameB":"B","TowerNumber":1,
                "TowerPos":{"X":2,"Y":3}})"),
        "A 1 2 3 B");
    AppModel::LocationNotes().Update(FromNames<LocationNote>(R"({"Id":7,"Name":"North","TowerInfo":{}})"));
    // Without `AllianceA`, the text whose key ends in 3 is used, and it starts with the other
    // alliance. The tower's name comes from the note with id 7.
    EXPECT_EQ(
        text(
            R"({"Type":10,"AllianceB":9,"AllianceNameA":"A","AllianceNameB":"B","TowerId":7,"TowerNumber":1,
                "TowerPos":{"X":2,"Y":3}})"),
        "3 B 1 2 3 “North”");
    EXPECT_TRUE(text(R"({"Type":36,"UserId":99})").IsNull());  // The client doesn't know this player.
    EXPECT_TRUE(text(R"({"Type":36,"UserId":1})").IsNull());   // The client doesn't know the name of this player.
    // An event that can't be put into words gives null, whereas a null message throws.
    EXPECT_TRUE(text(R"({"Type":5})").IsNull());
    EXPECT_THROW(ChatManager::GetAdministrativeMessage(nullptr), NullReferenceException);
}

TEST_F(ChatTest, ChangedSettingsReachTheServerWhateverComesBetween) {
    Start("{}");
    auto user = AppModel::EditUser();
    auto& wrapper = user.ChatSettings();
    const auto settings = New<UserChatSettings>();
    settings->SelectedRegionalChat = "de-DE";
    // `Update` marks the settings as changed until `GetIfDirty` hands them out for sending.
    wrapper.Update(settings);
    // The server doesn't know of them yet.
    const auto refresh = [&] {
        // A full refresh brings the server's old choice, and `ApplyIfDirty` then puts the unsent
        // settings back over it.
        user.UpdateOnFullUserRefresh(
            FromNames<UserGameData>(R"({"AllianceData":{},"UserChatSettings":{"SelectedRegionalChat":"en-US"}})"));
        wrapper.ApplyIfDirty();
    };
    refresh();
    EXPECT_EQ(wrapper.Get()->SelectedRegionalChat, "de-DE");
    const auto sent = wrapper.GetIfDirty();
    EXPECT_EQ(sent->SelectedRegionalChat, "de-DE");
    // The first call has cleared the mark, so the same settings aren't sent twice.
    EXPECT_FALSE(wrapper.GetIfDirty());
    // This refresh comes while the settings are on their way and no longer marked as changed.
    // `UndoGetIfDirty` must restore both the values and the mark, so that they are sent again.
    refresh();
    wrapper.UndoGetIfDirty(sent);  // The request has failed.
    EXPECT_EQ(wrapper.Get()->SelectedRegionalChat, "de-DE");
    EXPECT_EQ(wrapper.GetIfDirty(), settings);
}

}
}
