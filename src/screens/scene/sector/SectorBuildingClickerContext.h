#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"

namespace vantrel {

/// The types of bubbles above buildings. A tap on a `Resource...` bubble collects this resource. A tap on a `Repair...`
/// bubble repairs the building. The view uses the value as the index of the bubble's picture. The client never shows
/// `ResourcePlasma`.
VANTREL_ENUM(ClickerType, int32_t,
    None = -1, ResourceTitanite = 0, ResourceUranium = 1, RepairTurret = 2, RepairRobot = 3, ResourcePlasma = 4)

/// A building that can show a bubble. Above a broken building, a tap on the bubble starts the repair. Above a factory
/// for uranium or titanite, a tap collects this resource from all mines.
class SectorBuildingClickerContext : public SectorBuildingUpgradableContext {
    VANTREL_OBJECT(SectorBuildingClickerContext)
public:
    BoolProperty IsBroken;
    /// The amount that the last tap has collected, for example "+120".
    StringProperty ClickerTextValue;
    /// Starts the animation that shows `ClickerTextValue`. It starts each time this value changes from false to true.
    BoolProperty ClickerAnimationTrigger;
    /// Shows for a moment that the player's storage is full, so that a tap has collected nothing. The message appears
    /// each time this value changes from false to true.
    BoolProperty StoresFullTrigger;
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// How full the mines are from which a tap collects, from 0 to 1.
    FloatProperty ClickerLoadProgress;

    void OnClickClicker();

protected:
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override { Subscriber.DisableOnNormalized(); }
    SectorSlotPos GetBuildingOffset(const SceneObject& building) const override;

private:
    /// Returns the building type of the mines from which a tap collects resources. Returns 0 if a tap doesn't collect
    /// resources.
    int32_t CollectedType() const noexcept;
    void RefreshStorageProgress(const UserReadGuard& user);
    void CollectResources();
    void RepairBuilding();

    ClickerType _type = ClickerType::None;
};

}
