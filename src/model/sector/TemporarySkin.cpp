/*
 * Registers the fields of TemporarySkin under short string keys, where "a" is the template and "i"
 * the type.
 */
#include "model/sector/TemporarySkin.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TemporarySkin, Object,
    FIELD(SkinTemplateId, "a"),
    FIELD(SkinTypeId, "i"),
    FIELD(Price, "p"),
    FIELD(SkinEffectInfo, "c"),
    FIELD(AdditionalEffectInfos, "e"))

}
