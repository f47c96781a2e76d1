#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The network through which an invitation was sent.
VANTREL_ENUM(SocialInvitationNetworkId, int32_t, Unknown = 0, Facebook = 1, Viber = 2)

}
