#pragma once

#include "base/List.h"
#include "net/JsonResponse.h"

namespace vantrel {

class CommandAction;
class GameRequest;

/// The response of the game server. It is accepted only if it has a valid signature for this request.
class GameResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if it contains a fault.
    bool InitJsonOnOk(const Ref<GameRequest>& request);
    void InitJsonOnError(const Ref<GameRequest>& request, const List<Ref<CommandAction>>& actions,
                         const ExceptionRef& e);

protected:
    void ProcessHeaders(const WebHeaders& headers) override;
    /// Called after a failure. Some requests also contain data that was waiting for the next request, such as the ids
    /// of deleted messages. Subclasses override this function to send such data again later.
    virtual void OnJsonError(const Ref<GameRequest>& request) {}

private:
    /// Deletes the agreement token of the request from the device if the server has refused it. A response repeats the
    /// token of the request if the token is valid. If the request had no token, because it is older than the player's
    /// agreement, deletes nothing.
    void DeleteRefusedToken(const GameRequest& request) const;

    bool _lacksToken = false;
};

template <class T>
using GameResponseOf = JsonResponseOf<T, GameResponse>;

}
