#pragma once

#include "base/Ref.h"

namespace vantrel {

class IClock;
class IRandom;
class IThreads;
class IWeb;

// Functions that create the default services. Only `System` needs them. Other code gets the services from `System`, for
// example with System::Clock().
Ref<IClock> UsualClock();
Ref<IRandom> UsualRandom();
Ref<IThreads> UsualThreads();
Ref<IWeb> UsualWeb();

}
