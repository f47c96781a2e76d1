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

/// The player's gems. A gem makes troops stronger while it is in a slot. Other gems are in the storage.
class GemWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using GemList = CachedList<SceneObject, int64_t>;

    static constexpr int32_t GemsCountToUpgrade = 2;  // how many gems are merged into one of the next level
    static constexpr int32_t MaxSlotsCount = 3;

    const UserEvent<> OnChanged{"GemWrapper.OnChanged"};
    const UserEvent<Ref<SceneObject>> OnStateChanged{"GemWrapper.OnStateChanged"};

    /// Returns the gems in the storage. Never null.
    GemList Gems() const;
    /// Returns the gems in slots. Never null.
    List<Ref<SceneObject>> ActiveGems() const;
    /// Returns the ids of the unlocked slots, or null if the server hasn't sent them. In this case, the slots with the
    /// lowest ids are unlocked, and GetUnlockedSlotsCount() returns their number.
    List<int32_t> ActivatedSlots() const;
    int32_t GetUnlockedSlotsCount() const;
    // Get() searches the storage, GetActive() searches the slots. Both return null if the gem isn't found.
    Ref<SceneObject> Get(int64_t id) const { return Gems().Get(id); }
    Ref<SceneObject> GetActive(int64_t id) const;
    /// Returns true if the gem can still be merged into one of the next level.
    static bool HasNextLevel(const SceneObject& gem);

    // The functions for the bonuses that gems in slots give troops are in `TroopsBonuses.cpp`.

    /// Returns by how many percent gems raise the attack power of these troops.
    double GetTroopsBonusAttack(const SceneObjectType& troopType) const;
    /// Returns by how many percent gems raise the defence power of these troops. The bonus depends on the attackers:
    /// `groupId` is their group, for example infantry or artillery.
    double GetTroopsBonusDefence(const SceneObjectType& troopType, TroopsGroupId groupId) const;
    /// Returns the average of GetTroopsBonusDefence() for all groups of attackers.
    double GetTroopsBonusDefenceAverage(const SceneObjectType& troopType) const;

    /// Adds gems to the storage. The gems must already have ids.
    void Add(const List<Ref<SceneObject>>& gems);
    /// Removes a gem from the storage.
    void Remove(const Ref<SceneObject>& gem);
    /// Replaces the storage by the gems that the server has sent.
    void UpdateGems(UserEditGuard& user, const GemList& gems);
    /// Merges two gems from the storage into one of the next level and returns it.
    Ref<SceneObject> Merge(const Ref<SceneObject>& first, const Ref<SceneObject>& second);

    // Activate() moves a gem from the storage to the slots, Deactivate() moves it back.
    void Activate(const Ref<SceneObject>& gem);
    void Deactivate(const Ref<SceneObject>& gem);

    void AddSlot(int32_t slotId);
    void RemoveSlot(int32_t slotId);

private:
    /// Returns the player's gem data, and creates it if it is missing.
    UserGemData& Data();
};

}
