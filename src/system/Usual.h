#pragma once

#include "base/Ref.h"

namespace vantrel {

class IClock;
class IRandom;
class IThreads;
class IWeb;

// The default services of `System`. There is one of each, which is never destroyed.
Ref<IClock> UsualClock();
Ref<IRandom> UsualRandom();
Ref<IThreads> UsualThreads();
Ref<IWeb> UsualWeb();

}
