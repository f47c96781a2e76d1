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

void BaseWrapperCmd::OnPartFinished(Ref<vantrel::FaultDto> fault, const Action<>& take,
                                    const Action<>& next) noexcept {
    {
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
