#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

/// The player has the resources that others were made into.
class ConversionJobFinishedNotification : public BaseNotification {};

}
