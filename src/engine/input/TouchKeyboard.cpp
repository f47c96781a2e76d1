/*
 * Passes keyboard requests on to one replaceable function.
 */
#include "engine/input/TouchKeyboard.h"

namespace vantrel {

// Constant initialization can't overwrite an opener that another static initializer has set.
static constinit TouchKeyboard::Opener opener = nullptr;

Ref<ITouchKeyboard> TouchKeyboard::Open(const KeyboardRequest& request) { return opener ? opener(request) : nullptr; }
void TouchKeyboard::SetOpener(Opener open) noexcept { opener = open; }

}
