#pragma once

#include <atomic>

#include "base/AtomicRef.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The credentials with which the game server identifies the player. The keys are secrets of the session, so never log
/// them.
class GameServerCredentials : public Object {
public:
    /// Not used any more.
    String FacebookUserIndex;
    String UserSocialId;
    String AuthKey;
    String AuthSeed;
    String ClientVersion;
    String Locale;
    int64_t UserId = 0;
    String SessionId;
    /// The number of the newest client that players can install. If it is greater than `ClientVersion`, the game offers
    /// an update.
    int32_t LastClientVersion = 0;

    /// Returns true if there is no newer version of the client. If `ClientVersion` isn't an integer, it can't be
    /// compared with `LastClientVersion`. Then this also returns true, so the game offers no update.
    bool ClientVersionIsLatest() const;
};

/// Identifies the game to other services. For example, purchases contain `AppKey`, and requests for offers contain
/// `AppId`. The game server sends these values after the sign-in.
class ServerInfo : public Object {
    VANTREL_OBJECT(ServerInfo)
    int32_t SocialNetworkId = 0;
    int32_t AppId = 0;
    int32_t ClusterGroup = 0;
    String AppKey;
};

/// Data about the player's session that the sign-in returns.
struct GameServerSession {
    String Locale;
    int64_t UserId = 0;
    String SessionId;
    int32_t LastClientVersion = 0;
    int32_t SegmentId = 0;
    Ref<const ServerInfo> Info;
};

/// The settings for requests to the game server. They can be read on any thread and changed on the main thread.
class GameServerSettings : public Object {
public:
    GameServerSettings(const String& clientVersion, const String& locale);

    /// Returns the current credentials. A new login replaces the whole object. So call this only once for each request.
    /// Otherwise the request could contain values of two logins.
    Ref<const GameServerCredentials> Credentials() const noexcept { return _credentials.Load(); }
    /// Index of the player's server in `GameCluster::SegmentAddresses`.
    int32_t SegmentId() const noexcept { return _segmentId.load(std::memory_order_relaxed); }
    bool UseSecureConnection() const noexcept { return _useSecureConnection.load(std::memory_order_relaxed); }
    /// Returns the values that identify the game to other services, or null before the first sign-in.
    Ref<const ServerInfo> Info() const noexcept { return _info.Load(); }

    /// Call this after the authentication service has accepted the current account. Selects a random server (segment)
    /// of the world. It is used until the sign-in returns the server that manages the player.
    void Update(const String& authKey, const String& authSeed, bool useSecureConnection);
    void Update(const GameServerSession& session);
    void UpdateLocale(const String& locale);

private:
    template <class Change>
    void ChangeCredentials(Change change);

    AtomicRef<const GameServerCredentials> _credentials;
    std::atomic<int32_t> _segmentId = 0;
    std::atomic<bool> _useSecureConnection = false;
    AtomicRef<const ServerInfo> _info;
};

}
