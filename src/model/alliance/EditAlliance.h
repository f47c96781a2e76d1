#pragma once

#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"

namespace vantrel {

/// Calls `change` to apply a change of the alliance that the server has accepted. Does nothing if the player has left
/// the alliance meanwhile.
template <class Change>
void EditAlliance(Change change) {
    auto user = WaitForUser();
    if (user.Alliance().HasAlliance()) change(user);
}
/// Like the other EditAlliance(), but also does nothing if the player has joined another alliance meanwhile.
template <class Change>
void EditAlliance(int64_t allianceId, Change change) {
    EditAlliance([&](UserEditGuard& user) {
        if (user.Alliance().Id() == allianceId) change(user);
    });
}

}
