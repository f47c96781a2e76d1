#pragma once

#include "base/Ref.h"

namespace vantrel {

class DeepLinkData;

/// Serves a link that changes the e-mail address of an account on this device, or logs the player in anew. Since
/// anybody can send one, it does nothing before the player has said yes.
void ProcessProfileLink(const Ref<DeepLinkData>& link);

}
