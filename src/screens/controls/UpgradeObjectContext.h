#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class SceneObjectType;

/// The part of a building's screen that starts construction, upgrades and repairs. The player can also speed up or
/// cancel them here. If something isn't possible, a message explains why.
class UpgradeObjectContext : public RefreshableContext {
    VANTREL_OBJECT(UpgradeObjectContext)
public:
    BoolProperty UpgradeControlVisibility, CancelVisibility;
    Child<JobContext> Job;
    StringProperty ActionButtonText, InstantActionButtonText;
    BoolProperty ActionButtonVisibility;

    /// Shows a building that the player owns.
    void SetSceneObjectForUpgrade(const UserRef<SceneObject>& building);
    /// Shows a building that the player can build on this slot. Robots are defensive buildings that can't be upgraded,
    /// only replaced by better ones. If `robot` is set, the new building replaces this robot.
    void SetObjectToBuild(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId,
                          const UserRef<SceneObject>& robot = {});
    /// Returns the price for replacing a robot by a better one. It is the difference between their prices.
    static Ref<Resources> GetReplacementPrice(const UserReadGuard& user, const SceneObjectType& type,
                                              const SceneObject& robot);

    void OnActionClick();
    void OnInstantClick();
    void OnCancelClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool IsConstructing() const noexcept { return _typeToBuild != nullptr; }
    void ShowButtons(const SceneObject& building);
    Ref<Resources> GetPrice(const UserReadGuard& user, bool isInstant) const;
    void Begin(bool isInstant);
    /// Returns true if a tutorial quest asks for this building. The purchase then needs no confirmation.
    bool IsAskedByTutorial() const;
    /// Returns true if a new building can stand on the chosen slot. Otherwise shows what is missing. Always returns
    /// true for an upgrade.
    bool HasPlace() const;

    UserRef<SceneObject> _building;
    Ref<const SceneObjectType> _typeToBuild;
    std::optional<int32_t> _slotId;
    UserRef<SceneObject> _robot;  // the robot that the new building replaces
};

}
