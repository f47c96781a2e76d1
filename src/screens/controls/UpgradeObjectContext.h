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
    BoolProperty IsUnlocked;

    /// One that the player has.
    void SetSceneObjectForUpgrade(const UserRef<SceneObject>& building);
    /// One to be built there; it is followed once it is begun.
    void SetSceneObjectForContruct(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId);

    void OnActionClick();
    void OnInstantClick();
    void OnCancelClick();

    /// True when the player can have the next level now. Otherwise he is told why not; `onOkCallback` runs when that is
    /// mended.
    bool CheckConstructionAvailability(const UserRef<SceneObject>& building, std::optional<int32_t> slotId,
                                       bool isInstant, Action<> onOkCallback);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    bool IsConstructing() const noexcept { return _typeToBuild != nullptr; }
    void ShowButtons(const SceneObject& building);
    Ref<Resources> GetPrice(bool isInstant) const;
    void Buy(bool isInstant);
    void ExecuteBuying(bool isInstant);

    UserRef<SceneObject> _building;
    Ref<const SceneObjectType> _typeToBuild;
    std::optional<int32_t> _slotId;
};

}
