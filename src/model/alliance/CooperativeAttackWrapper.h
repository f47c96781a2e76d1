#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Limit.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCooperativeAttack;
class AllianceCooperativeAttackData;
class Unit;
class UserCooperativeAttack;
class UserCooperativeAttackData;
class UserEditGuard;
enum class AllianceMemberRankId : int32_t;

/// Limits for joint attacks, which depend on the player's technologies. Consumption is the upkeep in money per hour.
struct CooperativeAttackLimits {
    Limit AttackConsumption;  // of all participants together
    Limit OwnConsumption;
    int32_t AdditionalSlots = 0;
};

/// Contains the unit that DispatchAttack() has created, and the units and the attack that it has removed.
/// UndoDispatchAttack() uses this to restore the previous state.
class DispatchAttackUndoState : public Object {
public:
    Ref<Unit> CreatedUnit;
    List<Ref<Unit>> RemovedUnits = List<Ref<Unit>>::New();
    Ref<UserCooperativeAttack> UserAttack;
};

/// Joint attacks of the alliance's members. The troops of the initiator wait in the initiator's base, and other members
/// send their troops there. At the planned time, all troops that have arrived depart as one unit.
class CooperativeAttackWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"Cooperative.OnChanged"};

    // The following functions return no attacks if the player has no alliance.

    /// Returns the attacks that the player has started.
    List<Ref<UserCooperativeAttack>> GetUserCooperativeAttacks() const;
    List<Ref<AllianceCooperativeAttack>> GetAllianceCooperativeAttacks() const;
    // Find an attack that the player has started, or an attack that the member `initiatorId` has started. Return null
    // if it doesn't exist.
    Ref<UserCooperativeAttack> FindUserCooperativeAttack(int64_t attackId) const;
    Ref<AllianceCooperativeAttack> FindAllianceCooperativeAttack(int64_t initiatorId, int64_t attackId) const;
    /// Returns how many attacks the player can start now.
    int32_t GetAvailableAttacksCount() const;
    std::optional<DateTime> NextAvailableAttackDate() const;

    /// Returns the revision of the joint attacks that the client has loaded. Requests for newer data contain this
    /// revision.
    int64_t AllianceCooperativeAttackDataRevision() const;
    CooperativeAttackLimits GetLimits() const;
    /// Returns the upkeep of the player's troops in this attack, in money per hour, as a negative number.
    double GetOwnUnitsAttackConsumption(int64_t initiatorId, int64_t attackId) const;
    /// Returns the ranks of the troops that a member has sent to an attack of the player, or null if they aren't known.
    /// Troop types are grouped into tiers, and all types of a tier have the same rank. So the keys are ids of tiers,
    /// and the values are ranks.
    Dictionary<int32_t, int32_t> GetTroopsTierInfo(int64_t attackId, int64_t ownerUserId) const;

    // The following functions don't raise `OnChanged`.

    /// Returns the id for the player's next attack. The id stays the same until AddCooperativeAttack() has added this
    /// attack.
    int64_t NextAttackId();
    void SetNextAvailableAttackDate(std::optional<DateTime> date);
    void AddCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void UndoAddCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void CancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void UndoCancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    // Add or subtract 1 from the number of attacks that the player can start now. The player gets one more attack at
    // `NextAvailableAttackDate`. Pass `updateNextAttackDate` = false if an attack was cancelled, or if this is undone.
    // Then this date stays the same.
    void IncAttackCounter(bool updateNextAttackDate);
    void DecAttackCounter(bool updateNextAttackDate);

    /// Sends an attack to its target. The player must have started the attack. Troops of other members that haven't
    /// arrived yet don't take part. Throws, without changing anything, if the target's position is unknown or the
    /// player has no troops in the attack. All troops that wait in the player's base depart as one unit. Returns the
    /// changes, from which UndoDispatchAttack() restores the previous state.
    Ref<DispatchAttackUndoState> DispatchAttack(int64_t attackId);
    void UndoDispatchAttack(const DispatchAttackUndoState& state);

    /// Loads the alliance's attacks if they have changed. If the player isn't allowed to take part, removes them.
    void Refresh() override;
    void UpdateAllianceCooperativeAttackData(UserEditGuard& user, const Ref<AllianceCooperativeAttackData>& received);
    // Members with a low rank can't see joint attacks. Call RememberRank() before the player's state is updated, and
    // RefreshOnNewRank() after it. If the new rank allows the player to see the attacks, RefreshOnNewRank() loads them.
    // If it no longer allows this, RefreshOnNewRank() removes them.
    void RememberRank();
    void RefreshOnNewRank();

private:
    /// Returns the data about the attacks that the player has started, or null if the player has never started one.
    const Ref<UserCooperativeAttackData>& UserData() const;
    /// Returns the player's data about joint attacks, and creates it if it doesn't exist.
    UserCooperativeAttackData& GetInitializedUserAttackData();

    std::optional<AllianceMemberRankId> _rank;
};

}
