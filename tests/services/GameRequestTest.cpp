/*
 * Checks how a game request becomes a web request: its headers, signature, address and the user
 * agreement token. The first build fixes the content, so settings must be in place before it. The
 * token is read from the settings at that moment, and the answer later decides whether the stored
 * token is kept. Most tests only build requests and never send them, and the answers are made by
 * hand.
 */
#include "services/game/GameRequest.h"

#include "net/SignatureUtils.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/game/GameResponse.h"
#include "support/GameServerFixture.h"
#include "system/Web.h"

namespace vantrel {
namespace {

class GameRequestTest : public GameServerFixture {
protected:
    // Makes a token for one cluster and one player. The cluster may be missing, as in a token that
    // doesn't tell where it was given.
    static Ref<UserAgreementToken> Token(std::optional<int32_t> clusterId, const String& userId) {
        auto token = New<UserAgreementToken>();
        token->Token = "agreed";
        token->ClusterId = clusterId;
        token->UserId = userId;
        return token;
    }
};

// A repeated attempt must send the same bytes with the same signature. The change of Json between
// the two builds therefore has no effect.
TEST_F(GameRequestTest, IsBuiltOnceForAllAttempts) {
    const auto request = New<GameRequest>("SendUnit");
    request->Json = "{}";
    const auto first = request->BuildWebRequest();
    request->Json = "changed";
    const auto second = request->BuildWebRequest();
    EXPECT_EQ(first->Body, "{}");
    EXPECT_EQ(second->Body, "{}");
    EXPECT_EQ(second->Headers.Get("server-method"), "SendUnit");
    EXPECT_EQ(second->Headers.Get("sign-code"), first->Headers.Get("sign-code"));
    // The seed joins the method, the id of the player and the game key without separators.
    EXPECT_EQ(request->SignatureSeed, "SendUnitum1001game-key-1001");
}

TEST_F(GameRequestTest, TokenGoesOnlyToTheServerAndForThePlayerItWasGivenTo) {
    // The token header is compared with the expected text, so a missing header counts as not sent.
    const auto isSent = [](const Ref<UserAgreementToken>& token) {
        AppModel::Settings().SetUserAgreementToken(token);
        return New<GameRequest>("Touch")->BuildWebRequest()->Headers.Get(GameRequest::TokenKey) == "agreed";
    };
    // The current account is um1001 in cluster 2000. Both must match: another cluster, another
    // player or a token without a cluster keeps the header out.
    EXPECT_TRUE(isSent(Token(2000, "um1001")));
    EXPECT_FALSE(isSent(Token(2001, "um1001")));
    EXPECT_FALSE(isSent(Token(std::nullopt, "um1001")));
    EXPECT_FALSE(isSent(Token(2000, "um1002")));
    EXPECT_FALSE(isSent(nullptr));
}

/// If an answer contains no token, the server has refused the token of the request. An older request had no token yet,
/// so its answer must not delete the token that the player has got in the meantime.
TEST_F(GameRequestTest, OnlyARefusedTokenIsDeleted) {
    // The build fixes which token the request carries, even though nothing is sent. The signature
    // is ignored because the answers below have none.
    const auto send = [] {
        const auto request = New<GameRequest>("Touch");
        request->IgnoreResponseSignature().BuildWebRequest();
        return request;
    };
    const auto isKeptAfter = [](const Ref<GameRequest>& request, const String& token) {
        WebHeaders headers;
        headers.Add(GameRequest::TokenKey, token);
        const auto response = New<GameResponse>();
        response->InitHttpOnOk(200, "text/html", nullptr, "{}", &headers);
        response->InitJsonOnOk(request);
        // Changes of the token reach the preferences with the next frame, so the check must wait
        // for it.
        Frame();
        return AppModel::Settings().Local.IsExist("UserAgreementTokenKey");
    };
    // This request is built before the token is set, so it carries none.
    const auto older = send();
    AppModel::Settings().SetUserAgreementToken(Token(2000, "um1001"));
    Frame();
    // The order matters. The empty answer to the older request and the repeated token both leave
    // the token in place. Only the last case deletes it, as that request did carry the token.
    EXPECT_TRUE(isKeptAfter(older, ""));
    EXPECT_TRUE(isKeptAfter(send(), "agreed"));
    EXPECT_FALSE(isKeptAfter(send(), ""));
}

TEST_F(GameRequestTest, CanGoByAddressOnly) {
    const auto request = New<GameRequest>("Touch");
    // With GET there is no body, so the JSON becomes the last parameter of the URL.
    request->SetAddress("host:80").HttpMethod = "GET";
    request->Json = R"({"a":"b&c"})";
    const String url = request->BuildWebRequest()->Url;
    EXPECT_TRUE(url.StartsWith("http://host:80/segment.ashx?ver=1&method=Touch&locale=en-US&type=Mobile&uid=um1001&"));
    // The & inside the JSON is written as %26. Otherwise it would start a new parameter and cut
    // the data off.
    EXPECT_TRUE(url.EndsWith("&data=%7B%22a%22%3A%22b%26c%22%7D"));
}

TEST_F(GameRequestTest, NeedsAGameServer) {
    // Without a login state no server is known. Building the request and choosing a segment both
    // need one, so both must throw.
    AppModel::Auth().SetState(nullptr);
    const auto request = New<GameRequest>("Touch");
    EXPECT_THROW(request->BuildWebRequest(), InvalidOperationException);
    EXPECT_THROW(request->SetSegment(0), InvalidOperationException);
}

}
}
