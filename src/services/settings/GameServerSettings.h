#pragma once

#include <atomic>

#include "base/AtomicRef.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// What the game server knows the player by. The keys are secrets of the session: they go into requests, never to a
/// log.
class GameServerCredentials : public Object {
public:
    /// Not in use any more.
    String FacebookUserIndex;
    String UserSocialId;
    String AuthKey;
    String AuthSeed;
    String ClientVersion;
    String Locale;
    int64_t UserId = 0;
    String SessionId;
    /// The newest there is.
    int32_t LastClientVersion = 0;

    /// Also when the own version is no plain number.
    bool ClientVersionIsLatest() const;
};

/// The network and application that a game server belongs to.
class ServerInfo : public Object {
    VANTREL_OBJECT(ServerInfo)
    int32_t SocialNetworkId = 0;
    int32_t AppId = 0;
    int32_t ClusterGroup = 0;
    String AppKey;
};

/// What a sign-in tells of the player's session with the game server.
struct GameServerSession {
    String Locale;
    int64_t UserId = 0;
    String SessionId;
    int32_t LastClientVersion = 0;
    int32_t SegmentId = 0;
    Ref<const ServerInfo> Info;
};

/// What every request to the game server needs. Read on any thread, changed on the main thread.
class GameServerSettings : public Object {
public:
    GameServerSettings(const String& clientVersion, const String& locale);

    /// Published whole: a request takes them once and so has them from one login.
    Ref<const GameServerCredentials> Credentials() const noexcept { return _credentials.Load(); }
    /// Which of the current cluster's addresses to use.
    int32_t SegmentId() const noexcept { return _segmentId.load(std::memory_order_relaxed); }
    bool UseSecureConnection() const noexcept { return _useSecureConnection.load(std::memory_order_relaxed); }
    /// Absent before the first sign-in.
    Ref<const ServerInfo> Info() const noexcept { return _info.Load(); }

    /// For the device's current account, once the authentication service has let it in. Any segment will do then; the
    /// sign-in tells the right one.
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
