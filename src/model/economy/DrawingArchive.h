#pragma once

#include "base/Object.h"

namespace vantrel {

class DrawingArchive : public Object {
    VANTREL_OBJECT(DrawingArchive)
};

}
