/*
 * Keeps the player's gems in two lists, one for the storage and one for the slots, and moves them
 * between the two. The getters answer with defaults if data is missing, while the methods that
 * change something go through Data(), which creates it. They rely on the checks in the commands'
 * Validate(), and the commands undo a change by calling the opposite method.
 */
#include "model/heroes/GemWrapper.h"

#include <algorithm>

#include "model/config/GemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/UserGemData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

VANTREL_USER_PART(GemWrapper, UserGemData, "ed")

GemWrapper::GemList GemWrapper::Gems() const {
    const auto& data = GameData().Get<UserGemData>();
    // The new list isn't stored, so adding to it wouldn't change the player's data.
    return data && data->Gems ? data->Gems : GemList::New();
}

List<Ref<SceneObject>> GemWrapper::ActiveGems() const {
    const auto& data = GameData().Get<UserGemData>();
    return data && data->ActiveGems ? data->ActiveGems : List<Ref<SceneObject>>::New();
}

// Can return null, unlike the two getters above.
List<int32_t> GemWrapper::ActivatedSlots() const {
    const auto& data = GameData().Get<UserGemData>();
    return data ? data->ActivatedSlots : nullptr;
}

// A stored count replaces the initial one only while gems are enabled. With 2 initial and 4 stored
// slots, the result is 4, or 2 if gems are disabled.
int32_t GemWrapper::GetUnlockedSlotsCount() const {
    const auto& settings = *Features()->Unit;
    const auto& data = GameData().Get<UserGemData>();
    return settings.GemsEnabled && data ? data->ActiveGemsCount.value_or(settings.InitialGemCount)
                                        : settings.InitialGemCount;
}

Ref<SceneObject> GemWrapper::GetActive(int64_t id) const {
    return ActiveGems().FirstOrDefault([&](const auto& gem) { return gem->Id == id; });
}

// The last level equals LevelsCount(): of 10 levels, 9 still has a next one, 10 doesn't.
bool GemWrapper::HasNextLevel(const SceneObject& gem) {
    const auto type = gem.Type();
    return type && type->GemInfo && gem.Level() < type->GemInfo->LevelsCount();
}

/// Returns the player's gem data. If the data or one of its lists is missing, creates it. A new player begins with a
/// few unlocked slots.
UserGemData& GemWrapper::Data() {
    const auto& settings = *Features()->Unit;
    auto& data = GameData().Get<UserGemData>();
    if (!data) {
        data = New<UserGemData>();
        data->ActiveGemsCount = settings.InitialGemCount;
    }
    // Cloned because AddSlot() changes this list, which must not alter the settings.
    if (!data->ActivatedSlots)
        data->ActivatedSlots = settings.InitialGemSlots ? settings.InitialGemSlots.Clone() : List<int32_t>::New();
    if (!data->Gems) data->Gems = GemList::New();
    if (!data->ActiveGems) data->ActiveGems = List<Ref<SceneObject>>::New();
    return *data;
}

void GemWrapper::Add(const List<Ref<SceneObject>>& gems) {
    auto& data = Data();
    // Keeps the next id above all ids added here: after id 7 it is at least 8, and adding id 3
    // again doesn't lower it.
    for (const auto& gem : gems) data.NextObjectId = std::max(data.NextObjectId, gem->Id + 1);
    data.Gems.AddRange(gems);
    OnChanged.Enqueue();
}

void GemWrapper::Remove(const Ref<SceneObject>& gem) {
    Data().Gems.Remove(gem);
    OnChanged.Enqueue();
}

void GemWrapper::UpdateGems(UserEditGuard& user, const GemList& gems) {
    UpdatableUtils::UpdateAll(user, Data().Gems, gems);
    OnChanged.Enqueue();
}

// Reads type and level only from `first`, so both gems must match. Two gems of level 3 give one of
// level 4.
Ref<SceneObject> GemWrapper::Merge(const Ref<SceneObject>& first, const Ref<SceneObject>& second) {
    auto mergedGem = New<SceneObject>();
    mergedGem->Id = Data().NextObjectId;  // Add() raises `NextObjectId`
    mergedGem->TypeId = first->TypeId;
    mergedGem->ConstructionInfo = New<ConstructionObjInfo>();
    mergedGem->ConstructionInfo->Level = first->Level() + 1;
    mergedGem->GemInfo = New<GemObjInfo>();
    Remove(first);
    Remove(second);
    Add({mergedGem});
    return mergedGem;
}

// Doesn't choose the slot: the caller sets `GemInfo` beforehand.
void GemWrapper::Activate(const Ref<SceneObject>& gem) {
    auto& data = Data();
    data.Gems.Remove(gem);
    data.ActiveGems.Add(gem);
    OnChanged.Enqueue();
    OnStateChanged.Enqueue(gem);
}

// The gem always lands in the storage, so destroying it takes a Remove() afterwards.
void GemWrapper::Deactivate(const Ref<SceneObject>& gem) {
    auto& data = Data();
    data.ActiveGems.Remove(gem);
    data.Gems.Add(gem);
    OnChanged.Enqueue();
    OnStateChanged.Enqueue(gem);
}

void GemWrapper::AddSlot(int32_t slotId) {
    auto& data = Data();
    data.ActivatedSlots.Add(slotId);
    // If no count is stored yet, this starts from the initial count.
    data.ActiveGemsCount = GetUnlockedSlotsCount() + 1;
    OnChanged.Enqueue();
}

void GemWrapper::RemoveSlot(int32_t slotId) {
    auto& data = Data();
    data.ActivatedSlots.Remove(slotId);
    data.ActiveGemsCount = GetUnlockedSlotsCount() - 1;
    OnChanged.Enqueue();
}

}
