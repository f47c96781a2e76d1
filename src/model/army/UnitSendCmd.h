#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/army/Unit.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class MapPos;

/// The target and the payload of a new unit. Exactly one of the two payloads is set.
class UnitSendInput : public Object {
    VANTREL_OBJECT(UnitSendInput)
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;  // negative for a location, as in `Unit`
    std::optional<int32_t> TargetExternalSlotId;
    MapObjectTypeId TargetTypeId{};
    std::optional<int64_t> CooperativeAttackId;  // the joint attack that the unit joins
    Ref<vantrel::TradingPayload> TradingPayload;
    Ref<vantrel::TroopsPayload> TroopsPayload;
    Ref<Troops> BunkerTroops;  // the part of the payload that comes from the bunker
    List<int32_t> BlackMarketItemIds;  // used for this unit
    Ref<MapPos> KnownTargetMapPos;  // where the player saw the target
    bool IsFromUserContacts = false;

    bool TargetIsLocation() const noexcept;
};

/// Sends troops, generals or a caravan to a target on the map. Can also send home the troops of another player that
/// stay in the player's base. The troops leave the base after the server has accepted the command. Until then, the
/// player sees an empty unit.
class UnitSendCmd : public UserEditCmd<UnitSendCmd, UnitSendInput, Unit> {
public:
    explicit UnitSendCmd(const Ref<UnitSendInput>& input);

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitSendInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UnitSendInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitSendInput>& input, const Ref<Unit>& unit) override;
    void HandleError(const Ref<FaultDto>& fault) override;

private:
    void UndoPreEdit(UserEditGuard& user) const;

    /// If `_isGuest` is false, this is the new unit, which contains no troops until the server has answered. If
    /// `_isGuest` is true, this is the unit of another player whose troops are sent home.
    Ref<Unit> _unit;
    bool _isGuest = false;
};

}
