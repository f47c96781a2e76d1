#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class EffectInfo;
class Resources;

class TemporarySkin : public Object {
    VANTREL_OBJECT(TemporarySkin)
    int32_t SkinTemplateId = 0;
    int32_t SkinTypeId = 0;
    Ref<const Resources> Price;
    Ref<const EffectInfo> SkinEffectInfo;  // the duration of this effect is also the duration of the skin
    List<Ref<const EffectInfo>> AdditionalEffectInfos = List<Ref<const EffectInfo>>::New();
};

}
