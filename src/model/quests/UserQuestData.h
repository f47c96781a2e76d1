/*
 * Holds a player's quest data: the open quests, plus one object for each kind of quest with its
 * own history or counters. Open quests arrive as a list, and `Cache` turns this list into a
 * dictionary for lookup by quest id. `Update` calls `Cache` on the newer data first, then merges
 * its open quests into the existing dictionary and copies everything else.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class QuestState;
class UserEditGuard;
class UserPeriodicQuestData;
// The fixed underlying type makes this a complete type, so `std::optional<ResourceTypeId>` works
// below without the enum's header.
enum class ResourceTypeId : int32_t;

class UserQuestDataDaily : public Object {
    VANTREL_OBJECT(UserQuestDataDaily)
    DateTime FirstRefreshTime;
    DateTime LastRefreshTime;
    int32_t RefreshesNumber = 0;
    int32_t UsedBlackMarketItemResetDailyCount = 0;
};

class UserQuestDataDiscount : public Object {
    VANTREL_OBJECT(UserQuestDataDiscount)
    Dictionary<int32_t, int32_t> DiscountsLeftByPrototypeId;
};

class UserQuestDataFirstDeposit : public Object {
    VANTREL_OBJECT(UserQuestDataFirstDeposit)
    List<int32_t> CompletedQuestIds;
    std::optional<DateTime> NextAggressiveDepositQuestTime;
    std::optional<DateTime> FirstQuestGivenInGroup1Time;
    std::optional<DateTime> FirstQuestGivenInGroup2Time;
    int32_t LastGroupId = 0;
    int32_t LastGivenPrototypeId = 0;
    int32_t CurrentDepositCount = 0;
};

class UserQuestDataFluent : public Object {
    VANTREL_OBJECT(UserQuestDataFluent)
    List<int32_t> CompletedQuestIds;
};

class UserQuestDataGift : public Object {
    VANTREL_OBJECT(UserQuestDataGift)
    List<int32_t> ProcessedPrototypeIds;
    List<int32_t> ProcessedGiftIds;
};

class UserQuestDataMines : public Object {
    VANTREL_OBJECT(UserQuestDataMines)
    DateTime LastCompletedTime;
    List<int32_t> LastMinesCompletedPrototypeIds;
    std::optional<ResourceTypeId> LastCompletedResourceTypeId;
    DateTime LastDefendCompletedTime;
    DateTime LastFightOffCompletedTime;
};

// The list is created at once, unlike the other lists in these classes, which are only
// default-constructed.
class UserQuestDataWizard : public Object {
    VANTREL_OBJECT(UserQuestDataWizard)
    List<int32_t> CompletedWizards = List<int32_t>::New();
};

class UserQuestDataFutureCity : public Object {
    VANTREL_OBJECT(UserQuestDataFutureCity)
    List<int32_t> CompletedWizardPrototypes;  // prototype ids minus `FutureCityQuestId::MinPrototypeIdConst`
};

class UserQuestData : public Object {
    VANTREL_OBJECT(UserQuestData)
    int32_t LastQuestId = 0;
    List<Ref<QuestState>> OpenedStates;  // filled only until `Cache` moves the quests to `OpenedStateById`
    Ref<UserQuestDataGift> GiftData;
    Ref<UserQuestDataMines> MinesData;
    Ref<UserQuestDataDiscount> DiscountData;
    Ref<UserQuestDataFluent> FluentData;
    Ref<UserQuestDataDaily> DailyData;
    Ref<UserQuestDataFirstDeposit> FirstDepositData;
    Ref<UserQuestDataWizard> WizardData;
    Ref<UserPeriodicQuestData> PeriodicData;
    Ref<UserQuestDataFutureCity> FutureCityQuestData;
    // The key is the `QuestId` of the state. `Cache` builds a new dictionary and replaces this
    // one, but leaves it unchanged if `OpenedStates` is null.
    Dictionary<int32_t, Ref<QuestState>> OpenedStateById;

    /// Moves received quests from the list to the dictionary. If the list contains a quest twice, keeps the last one.
    void Cache();
    // Also changes `other`, because its list is moved to its dictionary before the merge. Raises
    // `StatesChanged` even if no quest was added or removed.
    void Update(UserEditGuard& user, const Ref<UserQuestData>& other);
};

}
