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

/// What the player's technologies allow, upkeep in money by the hour.
struct CooperativeAttackLimits {
    Limit AttackConsumption;  // of all who take part
    Limit OwnConsumption;
    int32_t AdditionalSlots = 0;
};

/// Attacks that members of the alliance prepare together. The initiator's troops wait in his sector, and the others
/// send him theirs; what is there in time leaves as one unit.
class CooperativeAttackWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"Cooperative.OnChanged"};

    // Without an alliance there are none.

    /// Those that the player started.
    List<Ref<UserCooperativeAttack>> GetUserCooperativeAttacks() const;
    List<Ref<AllianceCooperativeAttack>> GetAllianceCooperativeAttacks() const;
    // Null when there is none.
    Ref<UserCooperativeAttack> FindUserCooperativeAttack(int64_t attackId) const;
    Ref<AllianceCooperativeAttack> FindAllianceCooperativeAttack(int64_t initiatorId, int64_t attackId) const;
    /// How many the player may still start now.
    int32_t GetAvailableAttacksCount() const;
    std::optional<DateTime> NextAvailableAttackDate() const;

    /// Of what the client knows of the alliance's attacks.
    int64_t AllianceCooperativeAttackDataRevision() const;
    CooperativeAttackLimits GetLimits() const;
    /// Of the player's troops in an attack, in money by the hour; below 0.
    double GetOwnUnitsAttackConsumption(int64_t initiatorId, int64_t attackId) const;
    /// Levels by tier of the troops that a member sent to an attack of the player; absent when they aren't known.
    Dictionary<int32_t, int32_t> GetTroopsTierInfo(int64_t attackId, int64_t ownerUserId) const;

protected:
    /// Absent before the player's first attack.
    const Ref<UserCooperativeAttackData>& UserData() const;
};

/// What a departure changed, to take it back.
class DispatchAttackUndoState : public Object {
public:
    Ref<Unit> CreatedUnit;
    List<Ref<Unit>> RemovedUnits = List<Ref<Unit>>::New();
    Ref<UserCooperativeAttack> UserAttack;
};

class CooperativeAttackWrapper : public CooperativeAttackWrapperReadOnly {
public:
    using CooperativeAttackWrapperReadOnly::CooperativeAttackWrapperReadOnly;

    // These don't raise `OnChanged`.

    /// The id that the player's next attack gets.
    int64_t NextAttackId();
    void SetNextAvailableAttackDate(std::optional<DateTime> date);
    void AddCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void UndoAddCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void CancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    void UndoCancelCooperativeAttack(const Ref<UserCooperativeAttack>& attack);
    /// The player may start one more. `updateNextAttackDate` sets when the next one comes back.
    void IncAttackCounter(bool updateNextAttackDate);
    void DecAttackCounter(bool updateNextAttackDate);

    /// Sends an attack of the player off. Troops of others that are still on their way stay out of it. Throws, and
    /// changes nothing, when the target or the player's own troops aren't known.
    Ref<DispatchAttackUndoState> DispatchAttack(int64_t attackId);
    void UndoDispatchAttack(const DispatchAttackUndoState& state);

    /// Fetches the alliance's attacks if they have changed. Those who may not take part know none.
    void Refresh() override;
    void UpdateAlliaceCooperativeAttackData(UserEditGuard& user, const Ref<AllianceCooperativeAttackData>& received);
    // Around a change of the player's state: with another rank he may see more of them, or less.
    void RememberRank();
    void RefreshOnNewRank();

private:
    /// Made when the player had none.
    UserCooperativeAttackData& GetInitializedUserAttackData();

    std::optional<AllianceMemberRankId> _rank;
};

}
