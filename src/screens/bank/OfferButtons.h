#pragma once

#include "screens/scene/navigation/SideButton.h"

namespace vantrel {

class UserReadGuard;

/// Adds buttons on the main screen that lead to the player's gifts, offers and VIP status.
class OfferButtons {
public:
    static void AddTo(List<SideButton>& buttons, const UserReadGuard& user);
};

}
