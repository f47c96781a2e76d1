#include "model/player/NEvent.h"

#include "base/Exception.h"
#include "base/TypeInfo.h"
#include "core/LogManager.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

static constinit Logger Log("NEvent");

void NEventBase::Process(UserEditGuard& user, DateTime fromTime) {
    if (fromTime > _time) {
        Log.WarnFormat("Normalization event is processed with time less than current user's normalization time:\r\n"
                       "{0} < {1}\r\n\t{2}'\r\n\t{3}",
                       _time, fromTime, user.Id(), GetType().name);
        _time = fromTime;
    }
    PreProcess(user, fromTime);
    NormalizeResources(user, fromTime, _time);
    PostProcess(user, fromTime);
}

void NEvent::NormalizeResources(UserEditGuard&, DateTime, DateTime) {
    throw NotSupportedException("Resources can't be advanced yet");
}

}
