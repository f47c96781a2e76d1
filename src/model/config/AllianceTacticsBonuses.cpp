#include "model/config/AllianceTacticsBonuses.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceTacticsBonuses, Object, "Assets.Core.Model.Static.AllianceTacticsBonuses",
    FIELD(BuffsCount, "b"),
    FIELD(DebuffsCount, "d"),
    FIELD(MaxDebuffsNumber, "p"))

}
