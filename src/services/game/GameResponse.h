#pragma once

#include "base/List.h"
#include "net/JsonResponse.h"

namespace vantrel {

class CommandAction;
class GameRequest;

/// The game server's answer. Only one that the server signed for this very request is accepted.
class GameResponse : public JsonResponse {
public:
    /// False for a fault.
    bool InitJsonOnOk(const Ref<GameRequest>& request);
    void InitJsonOnError(const Ref<GameRequest>& request, const List<Ref<CommandAction>>& actions,
                         const ExceptionRef& e);

protected:
    void ProcessHeaders(const WebHeaders& headers) override;
    /// The call failed, and what the request took along for the server is still to be sent.
    virtual void OnJsonError(const Ref<GameRequest>& request) {}
};

template <class T>
using GameResponseOf = JsonResponseOf<T, GameResponse>;

}
