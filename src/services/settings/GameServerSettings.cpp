/*
 * Keeps the values that requests to the game server need. Stored credentials are never modified:
 * each change copies them, edits the copy and publishes it, so a reader keeps a consistent object.
 * After authentication, the first Update() stores the keys and picks a segment. After the sign-in,
 * the second one adds the session and the final segment.
 */
#include "services/settings/GameServerSettings.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/GameCluster.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(ServerInfo, Object,
    FIELD(SocialNetworkId, "si"),
    FIELD(AppId, "ai"),
    FIELD(ClusterGroup, "cg"),
    FIELD(AppKey, "ak"))

bool GameServerCredentials::ClientVersionIsLatest() const {
    int32_t version;
    // If the text isn't an integer, the second comparison is skipped and `version` isn't used.
    // With LastClientVersion 121, "120" gives false, while "121" and "1.20" give true.
    return !TryParse(ClientVersion.ViewOrEmpty(), version) || version >= LastClientVersion;
}

GameServerSettings::GameServerSettings(const String& clientVersion, const String& locale) {
    auto credentials = New<GameServerCredentials>();
    credentials->ClientVersion = clientVersion;
    credentials->Locale = locale;
    // From here on there is always an object, which ChangeCredentials() needs for its copy.
    _credentials.Store(std::move(credentials));
}

template <class Change>
void GameServerSettings::ChangeCredentials(Change change) {
    // Loading and storing are separate steps. Two threads doing this at once could lose one of the
    // changes, so keep all changes on one thread.
    auto credentials = New<GameServerCredentials>(*_credentials.Load());
    change(*credentials);
    _credentials.Store(std::move(credentials));
}

/// Stores the player's keys, which the authentication service has sent. Only one server (segment) of the game world
/// manages the player, but the client doesn't know yet which one.
void GameServerSettings::Update(const String& authKey, const String& authSeed, bool useSecureConnection) {
    const auto& auth = AppModel::Auth();
    const auto cluster = auth.GetCurrentCluster();
    // Thrown before anything is stored, so the previous credentials and segment stay in use.
    if (!cluster) throw NullReferenceException("Cant find current cluster data in auth manager.");
    ChangeCredentials([&](GameServerCredentials& credentials) {
        credentials.UserSocialId = AuthManager::CreateSocialId(auth.GetCurrent()->Credentials->Id);
        credentials.AuthKey = authKey;
        credentials.AuthSeed = authSeed;
    });
    _segmentId = System::Random().Next(cluster->SegmentAddresses.Count());
    _useSecureConnection = useSecureConnection;
}

/// Stores the data about the session that the sign-in has returned.
void GameServerSettings::Update(const GameServerSession& session) {
    // The keys and UserSocialId from the other Update() stay, because the copy keeps what isn't
    // assigned here.
    ChangeCredentials([&](GameServerCredentials& credentials) {
        credentials.Locale = session.Locale;
        credentials.UserId = session.UserId;
        credentials.SessionId = session.SessionId;
        credentials.LastClientVersion = session.LastClientVersion;
    });
    _segmentId = session.SegmentId;
    _info.Store(session.Info);
}

void GameServerSettings::UpdateLocale(const String& locale) {
    ChangeCredentials([&](GameServerCredentials& credentials) { credentials.Locale = locale; });
}

}
