#pragma once

#include "net/HttpRequest.h"
#include "net/JsonRequestOf.h"

namespace vantrel {

class GameServerCredentials;
class UserAgreementToken;

/// A signed call of a method of the game server. It goes to the player's segment unless it is told another one.
class GameRequest : public HttpRequest {
public:
    static constexpr const char* TokenKey = "user-agreement-token";

    explicit GameRequest(const String& method);

    String ServerMethod;
    /// What is sent and signed.
    String Json;
    bool SignatureVerificationOnResponseDisabled = false;
    /// Binds the signatures of request and answer to method and player. Known once the request is built.
    String SignatureSeed;

    /// A host of another game server.
    GameRequest& SetAddress(const String& address);
    /// Of the current game server. Throws as long as there is none.
    GameRequest& SetSegment(int32_t segmentId);
    GameRequest& IgnoreResponseSignature() noexcept {
        SignatureVerificationOnResponseDisabled = true;
        return *this;
    }

    /// Whether the token was given to this player on the current game server.
    static bool CheckToken(const Ref<const UserAgreementToken>& token, const String& userId);
    static String GetClientType() { return "Mobile"; }

protected:
    void OnPreBuildWebRequest() override;
    /// Once, before the request is signed: the last chance to fill in `Json`.
    virtual void OnSending() {}

private:
    void InitPost();
    void InitGet();
    /// Gives the signature and notes its seed.
    String Sign(const GameServerCredentials& credentials);

    bool _built = false;
};

template <class T>
using GameRequestOf = JsonRequestOf<T, GameRequest>;

}
