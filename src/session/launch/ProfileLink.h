#pragma once

#include "base/Ref.h"

namespace vantrel {

class DeepLinkData;

/// Processes a link that changes the e-mail address of an account on this device or starts a new login. Anybody can
/// send such a link, so the player must confirm it first.
void ProcessProfileLink(const Ref<DeepLinkData>& link);

}
