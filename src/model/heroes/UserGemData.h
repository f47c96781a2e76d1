/*
 * Holds the player's gems, divided between storage and slots, with the counters that belong to
 * them. Update() merges a newer version into the gem objects already in use.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "core/CachedList.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;

class UserGemData : public Object {
    VANTREL_OBJECT(UserGemData)
    int64_t NextObjectId = 1;
    CachedList<SceneObject, int64_t> Gems;  // gems in the storage
    List<Ref<SceneObject>> ActiveGems;  // gems in slots
    std::optional<int32_t> ActiveGemsCount;
    List<int32_t> ActivatedSlots;

    void Update(UserEditGuard& user, const Ref<UserGemData>& other);
};

}
