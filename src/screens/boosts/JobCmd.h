#pragma once

#include "net/WrapperCmd.h"

namespace vantrel {

class BoostState;

/// Runs a command for a job if the job is still running. The player may have been asked for a confirmation first, so
/// the job may have ended in the meantime. In this case, nothing is sent or paid.
class JobCmd : public CmdCallbacks<JobCmd, BaseWrapperCmd> {
public:
    /// Prepares to run `cmd` when `Execute` is called, if the job is still running then. This command succeeds or fails
    /// together with `cmd`. If it succeeds, `onOk` is called.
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
    const Action<const Ref<JobCmd>&> _send;  // runs the command, and then ends this one with the same result
    bool _isOk = false;
};

}
