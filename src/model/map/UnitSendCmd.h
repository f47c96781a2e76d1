#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/map/Unit.h"

namespace vantrel {

class MapPos;

/// What goes where. It has one payload.
class UnitSendInput : public Object {
    VANTREL_OBJECT(UnitSendInput)
    int64_t OwnerUserId = 0;
    int64_t TargetUserId = 0;  // as in a `Unit`
    std::optional<int32_t> TargetExternalSlotId;
    MapObjectTypeId TargetTypeId{};
    std::optional<int64_t> CooperativeAttackId;  // that it joins
    Ref<vantrel::TradingPayload> TradingPayload;
    Ref<vantrel::TroopsPayload> TroopsPayload;
    Ref<Troops> BunkerTroops;  // those of the payload that leave the bunker
    List<int32_t> BlackMarketItemIds;  // used for it
    Ref<MapPos> KnownTargetMapPos;  // where the player saw the target
    bool IsFromUserContacts = false;

    bool TargetIsLocation() const noexcept;
};

/// Sends troops, generals or a caravan over the map, or troops of others home who stay with the player. What leaves the
/// base does so when the server has accepted it; until then there is an empty unit.
class UnitSendCmd : public UserEditCmd<UnitSendCmd, UnitSendInput, Unit> {
public:
    explicit UnitSendCmd(const Ref<UnitSendInput>& input);

protected:
    void Validate(const UserReadGuard& user, const Ref<UnitSendInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UnitSendInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UnitSendInput>& input, const Ref<Unit>& unit) override;
    void HandleError(const Ref<FaultDto>& fault) override;

private:
    void TakeBack(UserEditGuard& user) const;

    /// The placeholder, or the troops of another player that leave.
    Ref<Unit> _unit;
    bool _isGuest = false;
};

}
