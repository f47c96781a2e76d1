#pragma once

#include "services/game/GameCmd.h"

namespace vantrel {

/// Changes the player's language on the server. Later requests ask for texts in it.
class SetUserLocaleCmd : public GameCmd<SetUserLocaleCmd, String, Void> {
public:
    explicit SetUserLocaleCmd(const String& locale);

protected:
    void OnOk() override;
};

}
