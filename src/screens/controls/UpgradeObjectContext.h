#pragma once

#include <optional>

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class SceneObject;
class SceneObjectType;

/// The part of a screen that builds, upgrades and repairs a building of the home sector, speeds that up or cancels it.
/// Whatever stands in the way is told to the player.
class UpgradeObjectContext : public RefreshableContext {
    VANTREL_OBJECT(UpgradeObjectContext)
public:
    BoolProperty ProgressVisibility, UpgradeControllVisibility, CancelVisibility, BoostVisability;
    BoolProperty FreeBoost;
    StringProperty BoostText;
    IntProperty BoostType;
    /// Of finishing at once, in gold.
    StringProperty BoostCost;
    // When the work began to be shown: the view goes on from there.
    FloatProperty WorkProgress, ConstructionLeftSeconds;
    StringProperty ActionButtonText, InstantActionButtonText;
    StringProperty DurationText;
    BoolProperty DurationTextVisibility;
    BoolProperty ActionButtonVisibility;
    BoolProperty IsUnlocked;

    /// One that the player has.
    void SetSceneObjectForUpgrade(const UserRef<SceneObject>& building);
    /// One to be built there; it is followed once it is begun.
    void SetSceneObjectForContruct(const Ref<const SceneObjectType>& type, std::optional<int32_t> slotId);

    void OnActionClick();
    void OnInstantClick();
    void OnCancelClick();
    void OnBoostClick();

    /// True when the player can have the next level now. Otherwise he is told why not; `onOkCallback` runs when that is
    /// mended.
    bool CheckConstructionAvailability(const UserRef<SceneObject>& building, std::optional<int32_t> slotId,
                                       bool isInstant, Action<> onOkCallback);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    enum class Work : uint8_t { Idle, Cancelable, NonCancelable, NonBoostable };

    bool IsConstructing() const noexcept { return _typeToBuild != nullptr; }
    static Work WorkOn(const UserReadGuard& user, const SceneObject& building);
    void ShowButtons(const SceneObject& building);
    void ShowWork(const UserReadGuard& user, const Ref<SceneObject>& building, Work work);
    Ref<Resources> GetPrice(bool isInstant) const;
    void Buy(bool isInstant);
    void ExecuteBuying(bool isInstant);
    template <class TCmd>
    void Run(const Ref<TCmd>& cmd);

    UserRef<SceneObject> _building;
    Ref<const SceneObjectType> _typeToBuild;
    std::optional<int32_t> _slotId;
    Ref<Resources> _boostCost;
    bool _wasInProgress = false;
    bool _isRunning = false;
};

}
