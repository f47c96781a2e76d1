#pragma once

#include <cstdint>

#include "core/CachedList.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
class UserEditGuard;
class UserGemData;
enum class TroopsGroupId : int32_t;

/// Gems lie in storage until they are set into slots, where they make troops stronger.
class GemWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using GemList = CachedList<SceneObject, int64_t>;

    static constexpr int32_t GemsCountToUpgrade = 2;  // make one of the next level
    static constexpr int32_t ActiveGemsCountLimit = 3;

    const UserEvent<> OnChanged{"GemWrapper.OnChanged"};
    const UserEvent<Ref<SceneObject>> OnStateChanged{"GemWrapper.OnStateChanged"};

    /// In storage; never absent.
    GemList Gems() const;
    /// In slots; never absent.
    List<Ref<SceneObject>> ActiveGems() const;
    /// The slots that are open, or absent: then as many as `ActiveGemsCount` from the first.
    List<int32_t> ActivatedSlots() const;
    int32_t ActiveGemsCount() const;
    // Null when the player has no such gem there.
    Ref<SceneObject> Get(int64_t id) const { return Gems().Get(id); }
    Ref<SceneObject> GetActive(int64_t id) const;
    /// Two gems of the highest level of their kind make nothing.
    static bool HasNextLevel(const SceneObject& gem);

    // What the gems in slots add to troops, in percent; in `TroopsBonuses.cpp`.
    double GetTroopsBonusAttack(const SceneObjectType& troopType) const;
    /// Only for those that defend, against troops of that group.
    double GetTroopsBonusDefence(const SceneObjectType& troopType, TroopsGroupId groupId) const;
    double GetTroopsBonusDefenceAverage(const SceneObjectType& troopType) const;
};

class GemWrapper : public GemWrapperReadOnly {
public:
    using GemWrapperReadOnly::GemWrapperReadOnly;

    /// Into storage, with the ids that they have.
    void Add(const List<Ref<SceneObject>>& gems);
    /// From storage.
    void Remove(const Ref<SceneObject>& gem);
    /// The storage becomes what the server sent.
    void UpdateGems(UserEditGuard& user, const GemList& gems);
    /// Makes one gem of the next level of two in storage.
    Ref<SceneObject> Merge(const Ref<SceneObject>& first, const Ref<SceneObject>& second);

    // From storage among those in slots, and back.
    void Activate(const Ref<SceneObject>& gem);
    void Deactivate(const Ref<SceneObject>& gem);

    void AddSlot(int32_t slotId);
    void RemoveSlot(int32_t slotId);

private:
    /// Made when there is none; with all lists.
    UserGemData& Data() const;
};

}
