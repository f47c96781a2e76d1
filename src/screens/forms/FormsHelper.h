#pragma once

#include <cstdint>

#include "core/EventSubscriber.h"
#include "core/Locator.h"

namespace vantrel {

class UserReadGuard;

/// Whether the player may see a screen yet. Where he can do something about it, he is told.
class FormsHelper {
public:
    static bool CheckCanOpenEventForm(const UserReadGuard& user);
    static bool HasRadar(const UserReadGuard& user);
    /// False until the player has reached the radar's level.
    static bool CanBuildRadar(const UserReadGuard& user);
    static void OpenShopForRadar();
    /// Returns true if the player has a radar. Otherwise a message says so, and offers to build one if that is
    /// possible.
    static bool CheckCanOpenRadar(const UserReadGuard& user);
    /// Not while it is on screen.
    static bool IsBankCanBeShown(const UserReadGuard& user);
    /// Whether he has that building. If not, a screen tells what it takes.
    static bool ValidateBuildingExistance(int32_t buildingTypeId);
};

/// Asks them before each opening of a screen.
class OpenFormValidator : public Implements<Object, ISubscribable> {
public:
    void Subscribe() override;
};

}
