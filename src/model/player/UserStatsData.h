/*
 * Holds the counters, lists and bonuses that make up a player's statistics. Numeric counters start
 * at 0, apart from `ClanMembers`, while lists and references start as null, so code that reads
 * them before they are filled must expect this. The data has no logic of its own except Update(),
 * which brings the object up to date in place, so references to it stay valid.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

// Forward declarations are enough here, because these classes appear only inside `Ref` and `List`
// or as a reference parameter.
class Achievement;
class AllianceAchievementUserInfo;
class Deposit;
class FreeGiftsInfo;
class GoldMoneyJournal;
class PaymentTransaction;
class Resources;
class SpecialOffer;
class ThirdPartyPayment;
class UserEditGuard;

/// Resources that the player has received as a bonus on this date.
class Bonus : public Object {
    VANTREL_OBJECT(Bonus)
    int32_t BonusTypeId = 0;
    DateTime Date;
    Ref<Resources> Reward;
};

/// The player's statistics since their first day in the game, for example how many buildings they have finished.
class UserStatsData : public Object {
    VANTREL_OBJECT(UserStatsData)
    int32_t InvitedUsers = 0;
    int32_t InviterBonuses = 0;
    int32_t LastDepositId = 0;
    List<Ref<Deposit>> Deposits;
    List<Ref<ThirdPartyPayment>> ThirdPartyPayments;
    List<Ref<SpecialOffer>> SpecialOffersBought;
    List<Ref<Achievement>> Achievements;
    List<Ref<AllianceAchievementUserInfo>> AllianceAchievementsExtended;
    List<Ref<Bonus>> Bonuses;
    Ref<Resources> MinedResources;
    Ref<Resources> TreasuresCollected;
    int32_t ReachedTop10 = 0;
    int32_t WonRating = 0;
    int32_t LiberatedOtherSectors = 0;
    int64_t ReinforcementTroopsSent = 0;
    int64_t CaravansSent = 0;
    int32_t FunctionalBuildingsFinished = 0;
    int32_t FunctionalBuildingsUpgraded = 0;
    int32_t DecorBuildingsFinished = 0;
    int32_t DefensiveBuildingsFinished = 0;
    int32_t TechnologiesLearned = 0;
    int32_t TechnologiesUpgraded = 0;
    int64_t InfantryTroopsBuilt = 0;
    int64_t ArmouredTroopsBuilt = 0;
    int64_t ArtilleryTroopsBuilt = 0;
    int64_t AerospaceTroopsBuilt = 0;
    int64_t TrapsTroopsBuilt = 0;
    int64_t AttackingTroopsBuilt = 0;
    int64_t DefensiveTroopsBuilt = 0;
    int64_t ReconTroopsBuilt = 0;
    int64_t SuccessfulIntelligenceCount = 0;
    int64_t FriendsInvitedCount = 0;
    int64_t OwnOffersAccepted = 0;
    int64_t CyborgsCreated = 0;
    int64_t DailyQuestCompleted = 0;
    int64_t AllianceDailyQuestCompleted = 0;
    int64_t VipDailyQuestCompleted = 0;
    int64_t InvitationSent = 0;
    int64_t RegisteredFriends = 0;
    int64_t FriendsReached15 = 0;
    int64_t SuccessfulAttackCount = 0;
    List<Ref<PaymentTransaction>> OpenTransactions;
    List<Ref<PaymentTransaction>> ClosedTransactions;
    bool RecountedAchievements = false;
    // Starts at -1, so that a value that was never set differs from a real count of 0.
    int32_t ClanMembers = -1;
    std::optional<DateTime> LastBattleDate;
    bool FilledUserInfo = false;
    Ref<FreeGiftsInfo> FreeGifts;
    // The type needs its namespace, because the member has the same name and hides the class in
    // this scope.
    Ref<vantrel::GoldMoneyJournal> GoldMoneyJournal;
    String LastPaymentMethod;
    double PurchasesDefencePower = 0;
    double PurchasesOffencePower = 0;
    // Only true has an effect. No value and false both mean that nothing is sent, and Update()
    // leaves this without a value.
    std::optional<bool> ForceSendPayments;
    // Keeps its value during Update(), unlike the other counters.
    int32_t DismantledInventoryItems = 0;

    // `other` must not be null, because it is dereferenced without a check.
    void Update(UserEditGuard& user, const Ref<UserStatsData>& other);
};

}
