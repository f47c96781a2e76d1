#pragma once

#include "net/WrapperCmd.h"

namespace vantrel {

/// Base class of commands that work differently in each app store. The subclass creates an inner command for the store
/// of this device. This class passes the events of the inner command on, as if they were its own.
template <class Self>
class StoreCmd : public WrapperCmd<Self, Void, Void> {
protected:
    using WrapperCmd<Self, Void, Void>::WrapperCmd;

    /// Passes on the events of the inner command, except for its start. Call this if this command has already reported
    /// a start.
    template <class TCmd>
    void ReportAll(const Ref<TCmd>& inner) {
        // The inner command calls its callbacks without waiting for the main thread. This is safe, because they only
        // report to this command's `Notifier`, which calls the caller's callbacks on the right thread.
        inner->SwitchNotifierToSyncMode()
            ->IfOk([self = this->This()] { self->Notifier.OnOk(); })
            ->IfError([self = this->This()](const Ref<TCmd>& inner) {
                self->FaultDto = inner->Response()->FaultDto;
                self->Notifier.OnError();
            })
            ->IfFinished([self = this->This()] { self->Notifier.OnFinished(); });
    }
    /// Executes the inner command and passes on all its events. If `inner` is a member of this command, pass it with
    /// `std::move`. The callbacks of the inner command refer to this command, so the two would otherwise keep each
    /// other in memory.
    template <class TCmd>
    void ExecuteAsOwn(Ref<TCmd> inner) {
        ReportAll(inner);
        inner->IfStarting([self = this->This()] { self->Notifier.OnStarting(); })->Execute();
    }
};

}
