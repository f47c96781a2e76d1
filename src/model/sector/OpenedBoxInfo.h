#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;

/// A box of resources that the player has opened. The next request tells the server about it.
class OpenedBoxInfo : public Object {
    VANTREL_OBJECT(OpenedBoxInfo)
    std::optional<int64_t> LastBoxId;
    int64_t UserId = 0;  // owner of the base in which the box was
    Ref<Resources> Box;  // contains one unit of the box's resource type
    int64_t UserRefreshes = 0;  // number of complete refreshes of the state before the request was sent
};

}
