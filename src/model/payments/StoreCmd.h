#pragma once

#include "net/WrapperCmd.h"

namespace vantrel {

/// Base class of commands that work differently in each app store. The subclass creates an inner command for the store
/// of this device. This class passes the events of the inner command on, as if they were its own.
template <class Self>
class StoreCmd : public WrapperCmd<Self, Void, Void> {
protected:
    using WrapperCmd<Self, Void, Void>::WrapperCmd;

    /// Passes on all events of the inner command, except for the event about its start.
    template <class TCmd>
    void ReportAll(const Ref<TCmd>& inner) {
        // Let the inner command report its events synchronously, because the outer command's notifier passes them to
        // the right thread.
        inner->SwitchNotifierToSyncMode()
            ->IfOk([self = this->This()] { self->Notifier.OnOk(); })
            ->IfError([self = this->This()](const Ref<TCmd>& inner) {
                self->FaultDto = inner->Response()->FaultDto;
                self->Notifier.OnError();
            })
            ->IfFinished([self = this->This()] { self->Notifier.OnFinished(); });
    }
    /// Executes the inner command and reports all its events. The inner command holds a reference to this command until
    /// it is finished. To avoid a cycle, this command must not keep the inner one, so pass it with `std::move`.
    template <class TCmd>
    void ExecuteAsOwn(Ref<TCmd> inner) {
        ReportAll(inner);
        inner->IfStarting([self = this->This()] { self->Notifier.OnStarting(); })->Execute();
    }
};

}
