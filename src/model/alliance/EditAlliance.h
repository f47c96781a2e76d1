#pragma once

#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"

namespace vantrel {

/// Makes a change to the alliance that the server has accepted, unless the player has left it meanwhile.
template <class Change>
void EditAlliance(Change change) {
    auto user = WaitForUser();
    if (user.Alliance().HasAlliance()) change(user);
}
/// The same for one that the command itself names: the player may be in another by now.
template <class Change>
void EditAlliance(int64_t allianceId, Change change) {
    EditAlliance([&](UserEditGuard& user) {
        if (user.Alliance().Id() == allianceId) change(user);
    });
}

}
