#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

/// The conversion of resources into others is finished, and the player has received them.
class ConversionJobFinishedNotification : public BaseNotification {};

}
