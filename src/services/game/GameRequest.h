#pragma once

#include "net/HttpRequest.h"
#include "net/JsonRequestOf.h"

namespace vantrel {

class GameServerCredentials;
class UserAgreementToken;

/// A signed request to the game server. It is sent to the server that manages the player (the player's segment), unless
/// SetAddress() selects another one.
class GameRequest : public HttpRequest {
public:
    static constexpr const char* TokenKey = "user-agreement-token";

    explicit GameRequest(const String& method);

    String ServerMethod;
    /// The input of the command as JSON. It is sent as the body of the request, and a header contains its signature.
    String Json;
    bool SignatureVerificationOnResponseDisabled = false;
    /// A text that contains the method, the player's id and the player's key. The client adds it to the data before it
    /// computes the signature of the request. The server does the same with the response, so a response to another
    /// player or method has a wrong signature. Set when the request is built.
    String SignatureSeed;

    /// Sends the request to the server with this address instead of the one that manages the player.
    GameRequest& SetAddress(const String& address);
    /// Sends the request to another server (segment) of the player's game world. `segmentId` is its index in
    /// `GameCluster::SegmentAddresses`. Throws if the player's world isn't known yet.
    GameRequest& SetSegment(int32_t segmentId);
    GameRequest& IgnoreResponseSignature() noexcept {
        SignatureVerificationOnResponseDisabled = true;
        return *this;
    }

    /// Returns true if the token was issued for this player in the current game world.
    static bool CheckToken(const Ref<const UserAgreementToken>& token, const String& userId);
    static String GetClientType() { return "Mobile"; }

protected:
    void OnPreBuildWebRequest() override;
    /// Called once, before the request is signed. Subclasses can set `Json` here.
    virtual void OnSending() {}

private:
    void InitPost();
    void InitGet();
    /// Returns the signature of the request, and sets `SignatureSeed`.
    String Sign(const GameServerCredentials& credentials);

    bool _built = false;
};

template <class T>
using GameRequestOf = JsonRequestOf<T, GameRequest>;

}
