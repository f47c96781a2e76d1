#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The category under which a game command is reported to the analytics. Commands without a category aren't reported.
VANTREL_ENUM(EventCategory, int32_t,
    None = 0,
    Shop = 1,
    Alliance = 2,
    Gems = 3,
    Social = 4,
    Locations = 5,
    Units = 6,
    Settings = 7,
    Bank = 8,
    Quests = 9,
    Profile = 10,
    Hospital = 11,
    Skills = 12,
    Buildings = 13,
    Rate = 14)

}
