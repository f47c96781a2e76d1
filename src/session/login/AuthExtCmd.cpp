/*
 * Writes the envelope into `Json`, so it must be complete by then.
 */
#include "session/login/AuthExtCmd.h"

namespace vantrel {

void AuthExtRequest::OnSending() { Json = JsonMain::ToJsonStr(Dto); }

}
