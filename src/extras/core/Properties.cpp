/*
 * Arms the trigger before announcing the change, so that listeners can already read it.
 */
#include "extras/core/Properties.h"

namespace vantrel {

void SingleReadTriggerProperty::Set() {
    _fired = true;
    OnValueChanged();
}

}
