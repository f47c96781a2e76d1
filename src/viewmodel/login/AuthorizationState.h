#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// `PopupType::AuthorizationPopup`
class AuthorizationState : public Object {
public:
    /// Begins with the form for e-mail and password.
    bool OrvandiIdMode = false;
    String Email;
    String PasswordHash;
};

}
