#pragma once

#include "model/messages/UserContactWrapper.h"

namespace vantrel {

/// Parameters for opening `FormType::MailFriendsForm`. The player selects somebody to write to, or a target for the
/// alliance's attack.
class MailFriendsState : public Object {
public:
    bool AllianceHelpModeEnabled;
    explicit MailFriendsState(bool isForHelp = false) : AllianceHelpModeEnabled(isForHelp) {}
};

/// Lets the player select a contact. If `isForHelp` is true, the contact becomes a target for the alliance's attack.
/// Otherwise the player writes a letter to the contact. Shows the contacts of `group`. If the contacts are disabled on
/// this server, shows all known players instead.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
