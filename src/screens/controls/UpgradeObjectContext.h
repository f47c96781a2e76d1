#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class SceneObjectType;

/// The part of a screen that builds, upgrades and repairs a building of the home sector, speeds that up or cancels it.
/// Whatever stands in the way is told to the player.
class UpgradeObjectContext : public RefreshableContext {
    VANTREL_OBJECT(UpgradeObjectContext)
public:
    BoolProperty UpgradeControllVisibility, CancelVisibility;
    Child<JobContext> Job;
    StringProperty ActionButtonText, InstantActionButtonText;
    BoolProperty ActionButtonVisibility;

    /// One that the player has.
    void SetSceneObjectForUpgrade(const UserRef<SceneObject>& building);
    /// One to be built there, maybe in place of a robot; it is followed once it is begun.
    void SetSceneObjectForContruct(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId,
                                   const UserRef<SceneObject>& robot = {});
    /// What a better robot costs: the difference.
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
    /// Its price needs no question then.
    bool IsAskedByTutorial() const;
    /// A new building needs a free place; the player is told when there is none.
    bool HasPlace() const;

    UserRef<SceneObject> _building;
    Ref<const SceneObjectType> _typeToBuild;
    std::optional<int32_t> _slotId;
    UserRef<SceneObject> _robot;  // to be replaced
};

}
