#pragma once

#include "model/map/MapPos.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A free place for an alliance's city: founds it there, or leads to moving it.
class GlobalMapAllianceCityPlacePopupContext : public PopupContextRefreshable<MapPos> {
    VANTREL_OBJECT(GlobalMapAllianceCityPlacePopupContext)
    /// The alliance has no city yet.
    BoolProperty IsBuildMode;
    StringProperty Position;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

/// Moves the alliance's city to the place that it is opened with.
class AllianceCityTeleportPopupContext : public PopupContextRefreshable<MapPos> {
    VANTREL_OBJECT(AllianceCityTeleportPopupContext)
    StringProperty CurrentMapPos, NewMapPos;
    /// What the city looks like.
    IntProperty AvatarIndex;

    void OnMove();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

}
