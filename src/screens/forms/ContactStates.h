#pragma once

#include "model/messages/UserContactWrapper.h"

namespace vantrel {

/// Parameters for opening `FormType::MailFriendsForm`. The player chooses whom to write to, or whom the alliance should
/// attack.
class MailFriendsState : public Object {
public:
    bool AllianceHelpModeEnabled;
    explicit MailFriendsState(bool isForHelp = false) : AllianceHelpModeEnabled(isForHelp) {}
};

/// Lets the player choose a contact from `group`. If the server doesn't support contacts, offers all known players
/// instead. If `isForHelp` is true, the player is choosing whom the alliance should attack. Otherwise, the player is
/// choosing who receives a letter.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
