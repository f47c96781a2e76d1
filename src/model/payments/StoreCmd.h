#pragma once

#include "net/WrapperCmd.h"

namespace vantrel {

/// A command to the billing service that stands for one of several: it executes that of the device's store and reports
/// what that one reports.
template <class Self>
class StoreCmd : public WrapperCmd<Self, Void, Void> {
protected:
    using WrapperCmd<Self, Void, Void>::WrapperCmd;

    /// Reports the rest of the inner command's way after its start.
    template <class TCmd>
    void ReportAll(const Ref<TCmd>& inner) {
        // The inner one reports at once; this one's notifier finds the thread.
        inner->SwitchNotifierToSyncMode()
            ->IfOk([self = this->This()] { self->Notifier.OnOk(); })
            ->IfError([self = this->This()](const Ref<TCmd>& inner) {
                self->FaultDto = inner->Response()->FaultDto;
                self->Notifier.OnError();
            })
            ->IfFinished([self = this->This()] { self->Notifier.OnFinished(); });
    }
    /// The inner one keeps this one until it is over, so it is given away.
    template <class TCmd>
    void ExecuteAsOwn(Ref<TCmd> inner) {
        ReportAll(inner);
        inner->IfStarting([self = this->This()] { self->Notifier.OnStarting(); })->Execute();
    }
};

}
