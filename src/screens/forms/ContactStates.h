#pragma once

#include "model/messages/UserContactWrapper.h"

namespace vantrel {

/// `FormType::MailFriendsForm`: to choose somebody to write to, or to ask the alliance to attack.
class MailFriendsState : public Object {
public:
    bool AllianceHelpModeEnabled;
    explicit MailFriendsState(bool isForHelp = false) : AllianceHelpModeEnabled(isForHelp) {}
};

/// Lets the player choose somebody to write to, or whom his alliance is to attack: among his notes of that group, or
/// where he has none among those he knows.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
