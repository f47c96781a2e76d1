/*
 * Defines notifications without fields of their own, which gem commands enqueue in Finish().
 */
#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class GemActivatedNotification : public BaseNotification {};
class GemCraftedNotification : public BaseNotification {};

}
