#pragma once

#include "base/Object.h"

namespace vantrel {

class EffectData : public Object {
    VANTREL_OBJECT(EffectData)
};

}
