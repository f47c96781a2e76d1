/*
 * Defines the journal of the player's gold as plain data. The journal keeps income and spending in
 * separate lists of the same record type, and each record refers to a source that tells the
 * reason. The sign of the reason separates the two directions as well: Quest is 1, Boost is -5. A
 * new source has the type 0, which is none of the named reasons.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

// The fixed underlying type makes this declaration complete, so std::optional can hold the enum
// without the header that lists its values.
enum class BlackMarketItemId : int32_t;

/// The reason why the player received gold (positive values) or spent gold (negative values).
VANTREL_ENUM(GoldMoneySourceType, int32_t, TroopsPurchaseOrUpgrade = -1, BuildingPurchaseOrUpgrade = -2,
             TechnologyPurchaseOrUpgrade = -3, DefensiveOrDecorPurchase = -4, Boost = -5, BoostInstantBuilding = -6,
             BoostInstantTechnology = -7, BoostInstantTroopsOrder = -8, BoostInstantTroopsQueue = -9,
             BoostResourcesTitanite = -10, BoostResourcesUranium = -11, BoostResourcesMoney = -12,
             BoostResourcesConsumptionTitanite = -13, BoostResourcesConsumptionUranium = -14,
             BoostResourcesConsumptionMoney = -15, TroopsResurrection = -16, PurchaseInBlackMarket = -17,
             AllianceCreation = -18, ArtifactStorageSlotPurchase = -19, ArtifactActiveSlotPurchase = -20,
             SectorExtension = -21, InstantTroopsReturn = -22, ConstructionWorkers = -23, AllianceExtension = -24,
             DrawingPurchase = -25, AllianceRename = -26, TowerUpgrade = -27, FlagPurchase = -28,
             SkillTreeDiscard = -29, ResourceConversion = -30, BlackMarketItem = -31, DailyQuestBoost = -32,
             Quest = 1, BankPurchase = 2, WeeklyBonus = 3, TopRating = 4, FriendsInvitation = 5,
             CollectionFromMine = 6, Npp = 7, TrialPay = 8, Compensation = 9, Refund = 10,
             PersonalAchievement = 11, LevelUp = 12)

class GoldMoneySource : public Object {
    VANTREL_OBJECT(GoldMoneySource)
    GoldMoneySourceType Type{};
    Dictionary<int64_t, int64_t> CountBySourceId;
    // The type needs its namespace here, because the member has the same name and would hide it.
    std::optional<vantrel::BlackMarketItemId> BlackMarketItemId;
};

class GoldMoneyJournalRecord : public Object {
    VANTREL_OBJECT(GoldMoneyJournalRecord)
    Ref<GoldMoneySource> Source;
    DateTime RecordTime;
    double Amount = 0;
    // Empty means that the record has no balance, which is different from a balance of 0.
    std::optional<double> Balance;
};

/// The history of the player's income and spending in gold.
class GoldMoneyJournal : public Object {
    VANTREL_OBJECT(GoldMoneyJournal)
    List<Ref<GoldMoneyJournalRecord>> IncomeRecords;
    List<Ref<GoldMoneyJournalRecord>> SpendingRecords;
};

}
