#pragma once

#include "services/game/GameCmd.h"

namespace vantrel {

/// Changes the player's language on the server. Later requests return texts in this language.
class SetUserLocaleCmd : public GameCmd<SetUserLocaleCmd, String, Void> {
public:
    explicit SetUserLocaleCmd(const String& locale);

protected:
    void OnOk() override;
};

}
