#pragma once

#include "model/messages/UserContactWrapper.h"

namespace vantrel {

/// Parameters for opening `FormType::MailFriendsForm`. On this screen, the player chooses the receiver of a letter, or
/// a target that the alliance should attack.
class MailFriendsState : public Object {
public:
    bool AllianceHelpModeEnabled;
    explicit MailFriendsState(bool isForHelp = false) : AllianceHelpModeEnabled(isForHelp) {}
};

/// Lets the player choose a contact from `group`. If the server doesn't support contacts, offers all known players
/// instead. If `isForHelp` is true, the contact is a target that the alliance should attack. Otherwise, the contact is
/// the receiver of a letter.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
