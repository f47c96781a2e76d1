/*
 * Checks how the client tells the server what the player did locally, such as marking favourites
 * or reading chat messages. InitRequestDto puts these facts into a request, UndoRequestDto gives
 * them back if it fails, and ConfirmRequestDto settles them once the server has heard. Some tests
 * send commands through the simulated server. Others call the manager directly, to bring answers
 * and failures into an exact order.
 */
#include "model/commands/RequestResponseManager.h"

#include "model/commands/ActionFixture.h"
#include "model/market/VipSupportWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "session/refresh/AutoRefreshCmd.h"

namespace vantrel {
namespace {

class RefreshCmd : public AutoRefreshCmd {
public:
    RefreshCmd() { SetAddress("game"); }
};

class RequestResponseManagerTest : public ActionFixture {
protected:
    void Mark(int64_t userId) { AppModel::EditUser().KnownUsers().MarkFavoriteUser(userId, {}, "note"); }
    /// Sends a request and returns the ids of the favourites in it. `fate` says how the server reacts.
    List<int64_t> Sent(Fate fate) {
        server->Plan({fate});
        const auto cmd = New<LookCmd>();
        // The ids come from the JSON of the request, so the tests see what was sent and not what
        // the manager remembers.
        const auto json = [&] { return JsonMain::FromJsonStr<RequestDto>(cmd->Request()->Json); };
        cmd->DisableErrorPopup()->Execute();
        Go();
        const auto favorites = json()->FavoriteUsers;
        // A request without favourites counts as an empty list.
        return favorites ? favorites.Select([](const auto& user) { return user->UserId; }) : List<int64_t>::New();
    }
    static std::vector<int64_t> Items(const List<int64_t>& list) { return {list.begin(), list.end()}; }
};

TEST_F(RequestResponseManagerTest, TellsWhatPlayersDidOnceTheServerHears) {
    Mark(1);
    // The lost request gives mark 1 back, so the refused one carries 1 and 2. Both come back again
    // and go with the accepted one, after which nothing is left to send.
    EXPECT_EQ(Items(Sent(Fate::LoseRequest)), std::vector<int64_t>{1});
    Mark(2);
    EXPECT_EQ(Items(Sent(Fate::Refuse)).size(), 2u);
    EXPECT_EQ(Items(Sent(Fate::Accept)).size(), 2u);
    EXPECT_TRUE(Items(Sent(Fate::Accept)).empty());
    // The server has received the mark, even if the client can't read the answer.
    Mark(3);
    EXPECT_EQ(Items(Sent(Fate::UnreadableAnswer)).size(), 1u);
    EXPECT_TRUE(Items(Sent(Fate::Accept)).empty());
    Mark(4);
    // An automatic refresh carries marks too. The next request is empty only if mark 4 counts as
    // received, although the answer was unreadable.
    server->Plan({Fate::UnreadableAnswer});
    New<RefreshCmd>()->DisableErrorPopup()->Execute();
    Go();
    EXPECT_TRUE(Items(Sent(Fate::Accept)).empty());
}

TEST_F(RequestResponseManagerTest, KeepsWhatWasDoneSinceOverAFreshState) {
    AppModel::ServerRequestResponse().SetFullRefresh();
    // The server builds its state now, before mark 4 and message 7 exist, but the client gets it
    // after them. Taking it over as it is would erase both.
    server->Plan({Fate::HoldAnswer});
    Look();
    Go();
    Mark(4);
    AppModel::EditUser().VipSupport().SetLastVipChatMessageId(7);
    server->Release();
    EXPECT_TRUE(AppModel::ReadUser().KnownUsers().GetFavoriteUser(4));
    EXPECT_EQ(AppModel::ReadUser().VipSupport().LastVipChatMessageId(), 7);
    // The mark must also still be waiting for the server, not just be visible on the client.
    EXPECT_EQ(Items(Sent(Fate::Accept)), std::vector<int64_t>{4});
}

TEST_F(RequestResponseManagerTest, GivesBackOnlyOnce) {
    Mark(5);
    const auto dto = New<RequestDto>();
    AppModel::ServerRequestResponse().InitRequestDto(*dto);
    AppModel::ServerRequestResponse().UndoRequestDto(dto);
    // The second call must change nothing, or the request would carry favourite 5 twice.
    AppModel::ServerRequestResponse().UndoRequestDto(dto);
    EXPECT_EQ(Items(Sent(Fate::Accept)), std::vector<int64_t>{5});
}

/// If the server has sent another state before it received the mark, this state lacks the mark. So the client must load
/// the state again.
TEST_F(RequestResponseManagerTest, FetchesTheStateThatMayLackWhatItWasTold) {
    auto& manager = AppModel::ServerRequestResponse();
    const auto sent = [&] {
        const auto dto = New<RequestDto>();
        manager.InitRequestDto(*dto);
        return dto;
    };
    // The unmarked round comes first and shows that a newer state alone forces no refresh.
    for (const bool isMarked : {false, true}) {
        if (isMarked) Mark(6);
        const auto request = sent();
        const auto other = New<ResponseDto>();
        other->ServerTime = clock->UtcNow();
        // The other state is one revision newer than the request knew. The state itself must carry
        // the same number, so the server's own revision is overwritten.
        other->UserRevision = request->KnownUserRevision + 1;
        other->UserGameData = server->State();
        other->UserGameData->Revision = other->UserRevision;
        // The order matters: the state arrives after the request took the mark, but before that
        // request is confirmed.
        manager.ProcessResponseDto(other, true);
        manager.ConfirmRequestDto(*request, New<ResponseDto>());
        EXPECT_EQ(sent()->IsForceRefresh, isMarked);
    }
}

TEST_F(RequestResponseManagerTest, ANewerMarkGoesBeforeTheOneThatComesBack) {
    auto user = AppModel::EditUser();
    const auto sent = [] {
        const auto dto = New<RequestDto>();
        AppModel::ServerRequestResponse().InitRequestDto(*dto);
        return dto;
    };
    user.VipSupport().SetLastVipChatMessageId(7);
    const auto lost = sent();
    EXPECT_EQ(lost->LastVipChatMessageId, 7);
    // Nothing newer exists, so 7 comes back and goes with the next request.
    AppModel::ServerRequestResponse().UndoRequestDto(lost);
    const auto late = sent();
    EXPECT_EQ(late->LastVipChatMessageId, 7);
    // Message 8 is set while the request with 7 is under way. When that fails, 7 must not replace
    // 8.
    user.VipSupport().SetLastVipChatMessageId(8);
    AppModel::ServerRequestResponse().UndoRequestDto(late);
    EXPECT_EQ(sent()->LastVipChatMessageId, 8);
    // The request above took 8 and was not undone, so nothing is left.
    EXPECT_FALSE(sent()->LastVipChatMessageId);
}

TEST_F(RequestResponseManagerTest, AsksForNotesWhenTheyAreOld) {
    auto& manager = AppModel::ServerRequestResponse();
    const auto isAsked = [&] {
        const auto dto = New<RequestDto>();
        manager.InitRequestDto(*dto);
        return static_cast<bool>(dto->RefreshRequests);
    };
    // No answer has set a timeout yet, so the notes count as old.
    EXPECT_TRUE(isAsked());
    const auto answer = New<ResponseDto>();
    answer->ServerTime = clock->UtcNow();
    answer->RefreshUserNoteTimeoutMs = 300'000;
    manager.ProcessResponseDto(answer, false);
    EXPECT_FALSE(isAsked());
    // The limit itself counts as old: after 299,999 ms nothing is asked, and after 300,000 ms it
    // is.
    clock->AdvanceMilliseconds(299'999);
    EXPECT_FALSE(isAsked());
    clock->AdvanceMilliseconds(1);
    EXPECT_TRUE(isAsked());
    // The server time goes back to 299,000 ms after the answer. This must not make the notes count
    // as fresh again.
    AppModel::ServerTime().SetUtcNow(clock->UtcNow() - TimeSpan::FromSeconds(1));
    EXPECT_TRUE(isAsked());
}

}
}
