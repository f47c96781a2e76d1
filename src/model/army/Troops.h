#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class ResourceTypeId : int32_t;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;
enum class TroopsTypeId : int32_t;

/// The number of troops of each type. It can describe an army, a storage, losses or a prize. Types whose count reaches
/// 0 are removed.
class Troops : public Object {
    VANTREL_OBJECT(Troops)
    using Counts = Dictionary<int32_t, int64_t>;

    Counts CountByType = Counts::New();

    Troops() = default;
    /// Copies the counts, so that both objects are independent.
    Troops(const Troops& other) : Object(other) { AddTroops(other); }
    Troops(int32_t typeId, int64_t count) { AddTroops(typeId, count); }
    Troops(TroopsTypeId typeId, int64_t count) { AddTroops(typeId, count); }
    explicit Troops(const Counts& counts) { AddTroopsSequence(counts); }
    static Ref<Troops> From(int32_t typeId, int64_t count) { return New<Troops>(typeId, count); }
    static Ref<Troops> From(TroopsTypeId typeId, int64_t count) { return New<Troops>(typeId, count); }

    bool IsEmpty() const { return CountByType.IsNullOrEmpty(); }
    int64_t Get(int32_t troopsTypeId) const;
    int64_t GetAllTroopsCount() const;
    int64_t Capacity() const { return GetAllTroopsCount(); }
    bool IsNegative() const;
    bool IsHuge() const;
    bool IsInvalid() const { return IsNegative() || IsHuge(); }
    using Object::Equals;
    /// Returns true if both objects have the same counts. Careful: functions like `List::Contains` don't use this
    /// comparison. They only find the same object.
    bool Equals(const Troops& troops) const;
    bool CanRemove(const Troops& troops) const;
    bool HasTroopsOfType(TroopsKindId kind) const;
    bool HasAttack() const;
    bool HasDefence() const;
    Ref<Troops> GetTroopsOfKind(TroopsKindId kind) const;
    /// Returns the troops of this group. Also includes the group with the same name and a 2, for example `Infantry2`
    /// for `Infantry`.
    Ref<Troops> GetTroopsOfGroup(TroopsGroupId group) const;
    /// Returns how much of a resource the troops can carry. `capacityBonusByTroopsTypeId` contains a bonus in percent
    /// for each type of troops. `resourceFactor` contains a factor for each resource. Both can be null.
    double GetTroopsCapacity(const Dictionary<int32_t, double>& capacityBonusByTroopsTypeId,
                             ResourceTypeId resourceTypeId, const Ref<const Resources>& resourceFactor) const {
        return GetTroopsCapacity(CountByType, capacityBonusByTroopsTypeId, resourceTypeId, resourceFactor);
    }
    static double GetTroopsCapacity(const Counts& counts,
                                    const Dictionary<int32_t, double>& capacityBonusByTroopsTypeId,
                                    ResourceTypeId resourceTypeId, const Ref<const Resources>& resourceFactor);

    /// Adds this number of troops. Does nothing if `count` is 0 or less. Returns this object.
    Ref<Troops> AddTroops(int32_t typeId, int64_t count);
    Ref<Troops> AddTroops(TroopsTypeId typeId, int64_t count) { return AddTroops(static_cast<int32_t>(typeId), count); }
    void AddTroops(const Troops& troops) { AddTroopsSequence(troops.CountByType); }
    void AddTroops(const List<Ref<Troops>>& troops);
    Ref<Troops> AddTroopsSequence(const Counts& counts);
    static Ref<Troops> AddTroops(const Troops& initial, const Troops& added);
    static Ref<Troops> SumTroops(const List<Ref<Troops>>& troops);

    /// Removes troops. Throws `Generic_TroopsWrongCount` if there are too few troops of a type. Troops that were
    /// removed before the exception stay removed.
    void RemoveTroops(int32_t typeId, int64_t count);
    void RemoveTroops(const Troops& troops);
    static Ref<Troops> RemoveTroops(const Troops& initial, const Troops& removed);
    /// Like RemoveTroops(), but removes only as many troops as there are.
    void RemoveTroopsSafe(int32_t typeId, int64_t count);
    void RemoveTroopsSafe(const Troops& troops);
    static Ref<Troops> RemoveTroopsSafe(const Troops& initial, const Troops& removed);
    void RemoveStrategyTroops();

    /// Multiplies each count by `factor` and rounds the result down. Types whose count becomes 0 are removed.
    void ScaleTroops(double factor);
    static Ref<Troops> ScaleTroops(const Troops& troops, double factor);
    /// Like ScaleTroops(), but rounds toward zero. This makes a difference only for negative counts.
    void ScaleTroopsNoRound(double factor);
    static Ref<Troops> ScaleTroopsNoRound(const Troops& troops, double factor);

    /// Returns a text like "[1:5][13:2]", with type ids and counts.
    String ToString() const override;

private:
    template <class Test>
    Ref<Troops> Filter(Test test) const;
    template <class Round>
    void Scale(double factor, Round round);
};

}
