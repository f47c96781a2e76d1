#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class UserEditGuard;
enum class BlackMarketItemId : int32_t;
enum class GeneralElement : int32_t;
enum class TargetObjectTypeId : int32_t;

class SlotTroopsInfo : public Object {
    VANTREL_OBJECT(SlotTroopsInfo)
    double MoneyConsumption = 0;  // per hour; negative
    double AttackPower = 0;
    double DefencePower = 0;
    std::optional<GeneralElement> Element;
    std::optional<DateTime> ArrivalTime;  // at the initiator's base
    Dictionary<int32_t, int32_t> TierIdToLevel;
};

/// A slot for the troops of one member in a joint attack.
class CooperativeAttackSlot : public Object {
    VANTREL_OBJECT(CooperativeAttackSlot)
    std::optional<int64_t> OpenerId;  // null if the slot is closed
    std::optional<int64_t> UserId;    // null if the slot is free
    Ref<SlotTroopsInfo> TroopsInfo;
};

/// A joint attack that the player has started. The attacks of other members are `AllianceCooperativeAttack` objects.
class UserCooperativeAttack : public Object {
    VANTREL_OBJECT(UserCooperativeAttack)
    int64_t Id = 0;
    int64_t TargetSectorId = 0;  // the id of a player, or the negative id of a location
    TargetObjectTypeId TargetTypeId{};
    std::optional<BlackMarketItemId> BuffUsed;
    std::optional<DateTime> BuffExpirationTime;
    DateTime DepartureTime;
    TimeSpan MovingToTargetTime;
    List<Ref<CooperativeAttackSlot>> Slots;
    double MaxConsumption = 0;
    String Comment;
};

/// The joint attacks that the player has started and that haven't departed yet.
class UserCooperativeAttackData : public Object {
    VANTREL_OBJECT(UserCooperativeAttackData)
    int64_t NextScheduledAttackId = 1;
    List<Ref<UserCooperativeAttack>> Attacks;
    int32_t AttacksAvailable = 0;
    std::optional<DateTime> NextAvailableAttackDate;

    void Update(UserEditGuard& user, const Ref<UserCooperativeAttackData>& other);
};

/// A joint attack that any member of the alliance has started. Two members can have attacks with the same `AttackId`,
/// so `InitiatorUserId` is also needed to find an attack.
class AllianceCooperativeAttack : public Object {
    VANTREL_OBJECT(AllianceCooperativeAttack)
    int64_t InitiatorUserId = 0;
    int64_t AttackId = 0;
    int64_t TargetSectorId = 0;
    std::optional<BlackMarketItemId> BuffUsed;
    std::optional<DateTime> BuffExpirationTime;
    DateTime DepartureTime;
    TimeSpan MovingToTargetTime;
    List<Ref<CooperativeAttackSlot>> Slots;
    double MaxConsumption = 0;
    String Comment;
};

class AllianceCooperativeAttackData : public Object {
    VANTREL_OBJECT(AllianceCooperativeAttackData)
    int64_t Revision = 0;
    List<Ref<AllianceCooperativeAttack>> Attacks;

    void Update(UserEditGuard& user, const Ref<AllianceCooperativeAttackData>& other);
};

}
