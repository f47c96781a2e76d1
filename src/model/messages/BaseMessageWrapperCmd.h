#pragma once

#include <mutex>

#include "base/List.h"
#include "net/WrapperCmd.h"

namespace vantrel {

class MessagesRepository;

/// Loads mail that the client doesn't have yet, with several requests if needed. Then loads the public data of all
/// players that the mail mentions. After the command has succeeded, a screen can show everything.
class BaseMessageWrapperCmd : public BaseWrapperCmd {
public:
    void Execute() override;

protected:
    using BaseWrapperCmd::BaseWrapperCmd;

    /// Calls AddRequest() for each request that is needed. The player's state is locked for reading during the call, so
    /// this function mustn't change the state.
    virtual void CreateCommands(const MessagesRepository& mail) = 0;

    /// Adds a request, which Execute() sends together with the others.
    template <class TCmd>
    void AddRequest(const Ref<TCmd>& cmd) {
        cmd->SwitchNotifierToSyncMode();
        _requests.Add([held = Ref(this), cmd] {
            held->StartPart(cmd, [held](const Ref<TCmd>&, const Ref<vantrel::FaultDto>& fault) {
                held->RunStep([&] { held->OnFetched(fault); });
            });
        });
    }

private:
    void OnFetched(const Ref<vantrel::FaultDto>& fault);
    bool TryGetNotes();

    List<Action<>> _requests;
    std::atomic<int32_t> _activeRequests = 0;
    std::atomic<bool> _isAnyFetched = false;
    std::mutex _faultMutex;
};

}
