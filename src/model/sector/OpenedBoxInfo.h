#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;

/// A box that the player opened, told to the server with the next request.
class OpenedBoxInfo : public Object {
    VANTREL_OBJECT(OpenedBoxInfo)
    std::optional<int64_t> LastBoxId;
    int64_t UserId = 0;  // in whose sector
    Ref<Resources> Box;  // one unit of its resource
    int64_t UserRefreshes = 0;  // how often the whole state had been replaced when a request took it along
};

}
