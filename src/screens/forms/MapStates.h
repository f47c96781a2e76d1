#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "model/map/MapPos.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of places on the map, and of help requests for them.

namespace vantrel {

class Location;
class Resources;
enum class AllianceHelpRequestTypeId : int32_t;
enum class TowerFortificationTypeId : int32_t;

/// Opens the popup that asks the player to confirm that the base moves to another position.
class TeleportActionState : public StateFor<PopupType::TeleportActionPopup> {
public:
    /// The new position. If null, the base moves to a random place.
    std::optional<MapPosStruct> Position;
    /// Only for the first version of the map. On this map, the player can only choose the place of an inactive player.
    /// This is the id of the inactive player. On later maps (feature `SectorTeleportationV2`), `Position` is enough.
    std::optional<int64_t> ReservedPlaceId;
    explicit TeleportActionState(std::optional<MapPosStruct> position = {}, std::optional<int64_t> reservedPlaceId = {})
        : Position(position), ReservedPlaceId(reservedPlaceId) {}
};

VANTREL_ENUM(TowerInfoTab, int32_t, Info = 0, Units = 1, Conversion = 2, Elixir = 3, History = 4)

/// Opens the screen that shows a tower.
class TowerInfoState : public StateFor<FormType::EmitterInfoForm> {
public:
    /// The open tab. The screen updates this field, so that the tab is still open when the player returns.
    TowerInfoTab TabToOpen;
    UserRef<Location> LocationRef;
    explicit TowerInfoState(const UserRef<Location>& tower, TowerInfoTab tab = TowerInfoTab::Info)
        : TabToOpen(tab), LocationRef(tower) {}
};

/// Opens the screen where the player sends antigen, a resource of towers, from one tower to another.
class SendAntigenState : public StateFor<FormType::SendAntigenForm> {
public:
    UserRef<Location> LocationRef;
    explicit SendAntigenState(const UserRef<Location>& tower) : LocationRef(tower) {}
};

/// Opens the screen that shows one of the fortifications of a tower.
class FortificationInfoState : public StateFor<FormType::FortificationInfoForm> {
public:
    UserRef<Location> LocationRef;
    TowerFortificationTypeId FortificationTypeId;
    FortificationInfoState(const UserRef<Location>& tower, TowerFortificationTypeId type)
        : LocationRef(tower), FortificationTypeId(type) {}
};

/// Opens the screen where the player sends a caravan to another player.
class SendResourcesState : public StateFor<FormType::SendResourcesForm> {
public:
    int64_t TargetUserId;
    /// The resources that the other player has asked for. They are selected when the screen opens. Null if the other
    /// player hasn't asked for any.
    Ref<Resources> RequestedResources;
    bool FromUserContacts = false;
    explicit SendResourcesState(int64_t targetUserId, Ref<Resources> requested = nullptr)
        : TargetUserId(targetUserId), RequestedResources(std::move(requested)) {}
};

/// Parameters for opening `PopupType::AttackAllianceHelpPopup`, `ReinforcementAllianceHelpPopup` and
/// `ResourcesAllianceHelpPopup`. In these popups, the player asks the alliance for help, for example to attack a
/// player, a tower or a city.
class AllianceHelpPopupState : public Object {
public:
    AllianceHelpRequestTypeId RequestTypeId;
    std::optional<int64_t> TargetId;
    const Action<> OnOk;  // called after the request was sent
    AllianceHelpPopupState(AllianceHelpRequestTypeId type, std::optional<int64_t> targetId, Action<> onOk = {})
        : RequestTypeId(type), TargetId(targetId), OnOk(std::move(onOk)) {}
};

}
