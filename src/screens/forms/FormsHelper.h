#pragma once

#include <cstdint>

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

class UserReadGuard;

/// Checks whether the player may open a screen. If not, most functions explain what the player needs.
class FormsHelper {
public:
    static bool CheckCanOpenEventForm(const UserReadGuard& user);
    static bool HasRadar(const UserReadGuard& user);
    /// Returns false until the player has reached the level that the radar requires.
    static bool CanBuildRadar(const UserReadGuard& user);
    static void OpenShopForRadar();
    /// Returns true if the player has a radar. Otherwise shows a message and returns false. The message offers to build
    /// a radar if the player's level is high enough.
    static bool CheckCanOpenRadar(const UserReadGuard& user);
    /// Returns false if the shop is already open or has nothing to sell. In the second case, shows a message.
    static bool IsBankCanBeShown(const UserReadGuard& user);
    /// Returns true if the player has built this building. Otherwise shows the requirements for building it.
    static bool ValidateBuildingExistence(int32_t buildingTypeId);
};

/// Calls the checks of `FormsHelper` each time a screen is about to open.
class OpenFormValidator : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;
};

}
