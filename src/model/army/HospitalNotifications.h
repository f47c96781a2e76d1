/*
 * Declares the notification that `BuyResurrectionTypeCmd` enqueues when it finishes.
 */
#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class TroopsResurrectedNotification : public BaseNotification {};

}
