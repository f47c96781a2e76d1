#pragma once

#include "net/WrapperCmd.h"

namespace vantrel {

class BoostState;

/// What a tap does to something that takes time, whatever command that needs. Nothing is sent, and nothing paid, when
/// it is over by then: the player may have been asked first.
class JobCmd : public CmdCallbacks<JobCmd, BaseWrapperCmd> {
public:
    template <class TCmd>
    JobCmd(Ref<const BoostState> job, const Ref<TCmd>& cmd, const Action<>& onOk = nullptr)
        : CmdCallbacks(cmd->Tag()), _job(std::move(job)), _send([cmd, onOk](const Ref<JobCmd>& self) {
              cmd->Follow(CmdEvent::Ok,
                          [self, onOk] {
                              self->_isOk = true;
                              onOk.SafeInvoke();
                          })
                  ->FollowToEnd([self] { self->End(self->_isOk); })
                  ->Execute();
          }) {}

    void Execute() override;

private:
    const Ref<const BoostState> _job;
    const Action<const Ref<JobCmd>&> _send;
    bool _isOk = false;
};

}
