#pragma once

#include "base/Object.h"
#include "base/String.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Options for opening the login popup (`PopupType::AuthorizationPopup`). `Email` and `PasswordHash` fill its form in
/// advance.
class AuthorizationState : public StateFor<PopupType::AuthorizationPopup> {
public:
    /// If true, the popup opens with the form for an Orvandi ID, which consists of an e-mail address and a password. If
    /// false, the popup first shows all ways to log in.
    bool OrvandiIdMode = false;
    String Email;
    String PasswordHash;
};

}
