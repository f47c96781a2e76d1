#include "services/game/GameRequest.h"

#include "base/text/Url.h"
#include "core/AppModel.h"
#include "net/HttpCmd.h"
#include "net/SignatureUtils.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/debug/DebugManager.h"
#include "services/settings/GameCluster.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

namespace {

/// Returns the URL of the game server that manages the player, or null if it isn't known yet. A game world (`cluster`)
/// runs on several servers, called segments. Each segment manages a part of the players.
String CurrentUrl() {
    const auto cluster = AppModel::Auth().GetCurrentCluster();
    const auto server = AppModel::Settings().GameServer();
    if (!cluster || !cluster->SegmentAddresses) return nullptr;
    const auto& addresses = cluster->SegmentAddresses;
    const int32_t segment = server->SegmentId();
    if (segment < 0 || segment >= addresses.Count()) return nullptr;
    return HttpCmd::AddressToUrl(addresses[segment], server->UseSecureConnection());
}

}

GameRequest::GameRequest(const String& method) : HttpRequest(CurrentUrl(), "POST", method), ServerMethod(method) {}

GameRequest& GameRequest::SetAddress(const String& address) {
    SetUrl(HttpCmd::AddressToUrl(address, AppModel::Settings().GameServer()->UseSecureConnection()));
    return *this;
}

GameRequest& GameRequest::SetSegment(int32_t segmentId) {
    const auto cluster = AppModel::Auth().GetCurrentCluster();
    if (!cluster) throw InvalidOperationException("Current cluster not set yet");
    return SetAddress(cluster->SegmentAddresses[segmentId]);
}

bool GameRequest::CheckToken(const Ref<const UserAgreementToken>& token, const String& userId) {
    return token && token->UserId == userId && token->ClusterId == AppModel::Auth().GetCurrentClusterId();
}

/// Adds the data, the credentials and the signature before the request is sent. A retry sends the same data again.
void GameRequest::OnPreBuildWebRequest() {
    AppModel::Debug().CommandProcess();  // development screens can delay requests or make them fail
    if (_built) return;
    OnSending();
    if (HttpMethod == "POST")
        InitPost();
    else
        InitGet();
    _built = true;
}

/// Puts the credentials and the signature into the headers, and the data into the body. Leaves out credentials that
/// aren't known yet.
void GameRequest::InitPost() {
    const auto& settings = AppModel::Settings();
    const auto credentials = settings.GameServer()->Credentials();
    const auto addKnown = [this](const char* name, const String& value) {
        if (!String::IsNullOrEmpty(value)) HttpHeaders.Add(name, value);
    };
    // The token proves that the player has accepted the terms of use. It is valid for one player in one game world, so
    // CheckToken() compares both.
    if (const auto token = settings.UserAgreementToken(); CheckToken(token, credentials->UserSocialId))
        addKnown(TokenKey, token->Token);
    HttpHeaders.Add("client-ver", credentials->ClientVersion);
    HttpHeaders.Add("server-method", ServerMethod);
    HttpHeaders.Add("locale-name", credentials->Locale);
    HttpHeaders.Add("client-type", GetClientType());
    addKnown("signin-session", credentials->SessionId);
    addKnown("signin-userId", credentials->UserSocialId);
    addKnown("signin-authKey", credentials->AuthKey);
    addKnown("signin-authSeed", credentials->AuthSeed);
    HttpHeaders.Add("sign-code", Sign(*credentials));
    HttpBody = Json;
}

/// Builds a GET request. The game itself only sends POST requests, so this is only used if a caller changes
/// `HttpMethod`. A GET request has no body, so the credentials, the signature and the data are added to the URL. Leaves
/// out credentials that aren't known yet. Unlike a POST request, it doesn't contain the id of the session.
void GameRequest::InitGet() {
    const auto& settings = AppModel::Settings();
    const auto credentials = settings.GameServer()->Credentials();
    std::string query = "?";
    const auto add = [&query](const char* name, const String& value) {
        if (query.size() > 1) query += '&';
        query.append(name).append("=").append(EscapeUrl(value.ViewOrEmpty()));
    };
    const auto addKnown = [&add](const char* name, const String& value) {
        if (!String::IsNullOrEmpty(value)) add(name, value);
    };
    add("ver", credentials->ClientVersion);
    add("method", ServerMethod);
    add("locale", credentials->Locale);
    add("type", GetClientType());
    if (const auto token = settings.UserAgreementToken(); CheckToken(token, credentials->UserSocialId))
        addKnown(TokenKey, token->Token);
    addKnown("uid", credentials->UserSocialId);
    addKnown("auth", credentials->AuthKey);
    addKnown("seed", credentials->AuthSeed);
    add("sign", Sign(*credentials));
    addKnown("data", Json);
    SetUrl(Url() + query);
}

String GameRequest::Sign(const GameServerCredentials& credentials) {
    SignatureSeed = ServerMethod + credentials.UserSocialId + credentials.AuthKey;
    return SignatureUtils::GenerateRequestSignature(Json, SignatureSeed);
}

}
