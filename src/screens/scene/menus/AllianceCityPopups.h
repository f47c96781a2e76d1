#pragma once

#include "model/map/MapPos.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// The popup for a free place where the alliance's city can stand. The player can found the city there or move it.
class GlobalMapAllianceCityPlacePopupContext : public PopupContextRefreshable<MapPos> {
    VANTREL_OBJECT(GlobalMapAllianceCityPlacePopupContext)
    /// True if the alliance has no city yet.
    BoolProperty IsBuildMode;
    StringProperty Position;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

/// Asks whether to move the alliance's city to the place that the player has tapped on the map.
class AllianceCityTeleportPopupContext : public PopupContextRefreshable<MapPos> {
    VANTREL_OBJECT(AllianceCityTeleportPopupContext)
    StringProperty CurrentMapPos, NewMapPos;
    /// The number of the city's picture.
    IntProperty AvatarIndex;

    void OnMove();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

}
