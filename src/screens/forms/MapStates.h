#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "model/map/MapPos.h"
#include "model/player/UserRef.h"

/// \file
/// What the screens of places on the map, and of help for them, are opened with.

namespace vantrel {

class Location;
class Resources;
enum class AllianceHelpRequestTypeId : int32_t;
enum class TowerFortificationTypeId : int32_t;

/// `PopupType::TeleportActionPopup`: the player's base is about to move.
class TeleportActionState : public Object {
public:
    /// Absent: to wherever there is a place.
    std::optional<MapPosStruct> Position;
    /// Who holds that place free, on the first version of the map.
    std::optional<int64_t> SlotUserId;
    explicit TeleportActionState(std::optional<MapPosStruct> position = {}, std::optional<int64_t> slotUserId = {})
        : Position(position), SlotUserId(slotUserId) {}
};

VANTREL_ENUM(EmitterInfoTab, int32_t, Info = 0, Units = 1, Conversion = 2, Elixir = 3, History = 4)

/// `FormType::EmitterInfoForm`: a tower.
class EmitterInfoState : public Object {
public:
    /// Changes with the player's choice.
    EmitterInfoTab TabToOpen;
    UserRef<Location> LocationRef;
    explicit EmitterInfoState(const UserRef<Location>& tower, EmitterInfoTab tab = EmitterInfoTab::Info)
        : TabToOpen(tab), LocationRef(tower) {}
};

/// `FormType::SendAntigenForm`: from that tower.
class SendAntigenState : public Object {
public:
    UserRef<Location> LocationRef;
    explicit SendAntigenState(const UserRef<Location>& tower) : LocationRef(tower) {}
};

/// `FormType::FortificationInfoForm`: one of a tower's fortifications.
class FortificationInfoState : public Object {
public:
    UserRef<Location> LocationRef;
    TowerFortificationTypeId FortificationTypeId;
    FortificationInfoState(const UserRef<Location>& tower, TowerFortificationTypeId type)
        : LocationRef(tower), FortificationTypeId(type) {}
};

/// `FormType::SendResourcesForm`: a caravan to another player.
class SendResourcesState : public Object {
public:
    int64_t TargetUserId;
    /// What he has asked for, if he has.
    Ref<Resources> RequestedResources;
    bool FromUserContacts = false;
    explicit SendResourcesState(int64_t targetUserId, Ref<Resources> requested = nullptr)
        : TargetUserId(targetUserId), RequestedResources(std::move(requested)) {}
};

/// `PopupType::AttackAllianceHelpPopup`: a request to attack a player, a tower or a city; also for
/// `ReinforcementAllianceHelpPopup` and `ResourcesAllianceHelpPopup`.
class AllianceHelpPopupState : public Object {
public:
    AllianceHelpRequestTypeId RequestTypeId;
    std::optional<int64_t> TargetId;
    const Action<> OnOk;  // once the request is on its way
    AllianceHelpPopupState(AllianceHelpRequestTypeId type, std::optional<int64_t> targetId, Action<> onOk = {})
        : RequestTypeId(type), TargetId(targetId), OnOk(std::move(onOk)) {}
};

}
