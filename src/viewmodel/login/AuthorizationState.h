#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The state of `PopupType::AuthorizationPopup`.
class AuthorizationState : public Object {
public:
    /// True if the popup starts with the form for e-mail address and password.
    bool OrvandiIdMode = false;
    String Email;
    String PasswordHash;
};

}
