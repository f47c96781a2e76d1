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

/// Lets the player select a contact from `group`. If the contacts are disabled on this server, offers all known players
/// instead.
/// `isForHelp`: the player is asking the alliance to attack somebody, and selects the target. Otherwise the player
/// selects the receiver of a letter.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
