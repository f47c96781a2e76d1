#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

/// Notifies the player that a conversion job has finished. The player started the job with some resources, and has now
/// received other resources for them.
class ConversionJobFinishedNotification : public BaseNotification {};

}
