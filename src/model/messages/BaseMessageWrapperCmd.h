#pragma once

#include <mutex>

#include "base/List.h"
#include "net/WrapperCmd.h"

namespace vantrel {

class MessagesRepository;

/// Fetches mail that isn't here yet, with several requests at once if need be, and then the notes of all whom the
/// player's mail names. Once it reports OK, a screen can show everything.
class BaseMessageWrapperCmd : public BaseWrapperCmd {
public:
    void Execute() override;

protected:
    using BaseWrapperCmd::BaseWrapperCmd;

    /// Calls `Fetch` for each request that is needed. Under a read guard.
    virtual void CreateCommands(const MessagesRepository& mail) = 0;

    template <class TCmd>
    void Fetch(const Ref<TCmd>& cmd) {
        const Ref held(this);
        cmd->SwitchNotifierToSyncMode()
            ->IfOk([held] { held->_isAnyFetched = true; })
            ->IfError([held](const Ref<TCmd>& cmd) { held->AddFault(cmd->Response()->FaultDto); })
            ->IfFinished([held] { held->OnFetched(); });
        _commands.Add(cmd);
    }

private:
    void AddFault(const Ref<vantrel::FaultDto>& fault);
    void OnFetched();
    bool TryGetNotes();

    List<Ref<ICmd>> _commands;
    std::atomic<int32_t> _activeCommands = 0;
    std::atomic<bool> _isAnyFetched = false;
    std::mutex _faultMutex;
};

}
