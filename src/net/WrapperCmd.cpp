#include "net/WrapperCmd.h"

#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("WrapperCmd");

void BaseWrapperCmd::Fail(const Ref<vantrel::FaultDto>& fault) noexcept {
    if (!FaultDto) FaultDto = fault;
    Finish();
}

void BaseWrapperCmd::RunStep(const Action<>& step) noexcept {
    try {
        step();
    } catch (...) {
        const auto e = ExceptionRef::Current();
        Log.ErrorFormat(e, "{0}: a step failed", Tag());
        Fail(New<vantrel::FaultDto>(e));
    }
}

/// Called for each part of a command when it has ended. If the part has succeeded, `take` stores its result. After the
/// last part, runs the step `next`, even if a part has failed. The command's member `FaultDto` stores the first fault.
void BaseWrapperCmd::OnPartFinished(Ref<vantrel::FaultDto> fault, const Action<>& take,
                                    const Action<>& next) noexcept {
    {  // Release the lock before `next` runs, because `next` can execute further parts, which need the lock too.
        const std::lock_guard lock(_mutex);
        if (!fault) {
            try {
                take();
            } catch (...) {
                fault = New<vantrel::FaultDto>(ExceptionRef::Current());
            }
        }
        if (!FaultDto) FaultDto = fault;
        if (--_awaited != 0) return;
    }
    RunStep(next);
}

}
