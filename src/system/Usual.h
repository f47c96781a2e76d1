#pragma once

#include "base/Ref.h"

namespace vantrel {

class IClock;
class IRandom;
class IThreads;
class IWeb;

// The services that `System` starts with. One of each lives as long as the program.
Ref<IClock> UsualClock();
Ref<IRandom> UsualRandom();
Ref<IThreads> UsualThreads();
Ref<IWeb> UsualWeb();

}
