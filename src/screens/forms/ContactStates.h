#pragma once

#include "model/messages/UserContactWrapper.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Opens the screen where the player chooses another player: a target that the alliance should attack if
/// `AllianceHelpModeEnabled` is true, and otherwise the receiver of a letter.
class MailFriendsState : public StateFor<FormType::MailFriendsForm> {
public:
    bool AllianceHelpModeEnabled;
    explicit MailFriendsState(bool isForHelp = false) : AllianceHelpModeEnabled(isForHelp) {}
};

/// Opens a screen where the player chooses a contact from `group`. If `isForHelp` is true, the player then asks the
/// alliance to attack this contact. Otherwise, the player writes a letter to the contact. If the feature `UserContact`
/// is disabled, there are no groups, and the player can choose any known player.
void ChooseContact(UserContactGroupId group, bool isForHelp);

}
