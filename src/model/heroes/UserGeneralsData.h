/*
 * Holds the player's collection of generals, with its size, sorting, active generals and raid
 * data. Update() pairs generals by Id and keeps the known objects. It notifies the listeners
 * itself only if a general was added or removed; a changed level is reported by
 * UserGeneralInfo::Update().
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;
class UserGeneralInfo;
enum class GeneralElement : int32_t;

VANTREL_ENUM(GeneralsCollectionSorting, int32_t, Rank = 0, Specialization = 1, Power = 2, Freeze = 3, Rarity = 4,
             Level = 5, Element = 6)

class GeneralsRaidData : public Object {
    VANTREL_OBJECT(GeneralsRaidData)
    Dictionary<int32_t, DateTime> LastTimeItemDroppedOnLocation;
};

class UserGeneralsData : public Object {
    VANTREL_OBJECT(UserGeneralsData)
    int64_t LastGeneralId = 0;
    int32_t CollectionSize = 0;
    int32_t CollectionExtendedTimes = 0;
    List<Ref<UserGeneralInfo>> GeneralCollection;
    GeneralsCollectionSorting CollectionSorting{};
    List<int64_t> CurrentActiveGenerals;
    Dictionary<int32_t, List<int32_t>> EverAddedGenerals;
    List<int32_t> CompletedWizardPrototypes;
    Dictionary<int32_t, int64_t> LastUsedGeneralsByUsageType;
    std::optional<GeneralElement> SectorElement;
    /* The member has the same name as its type, so the type needs its namespace here. */
    Ref<vantrel::GeneralsRaidData> GeneralsRaidData;

    void Update(UserEditGuard& user, const Ref<UserGeneralsData>& other);
};

}
