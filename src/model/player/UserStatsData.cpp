/*
 * Maps the members of the statistics and bonus types to short string keys, and brings an existing
 * statistics object up to date from a newer one. Update() works in place and in a fixed order: it
 * merges three lists while the old entries are still there, copies all members, puts the merged
 * lists and one counter back, and only then reacts to the new state. The reactions are the
 * processing of social achievements and, if requested, a new attempt to send purchases, which is
 * handed to the main thread.
 */
#include "model/player/UserStatsData.h"

#include <tuple>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/Deposit.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/GoldMoneyJournal.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/Achievement.h"

namespace vantrel {

// Each type has its own set of keys. For example, "r" is `Reward` here and `MinedResources` in
// `UserStatsData`, so a key must be unique only among the fields of one type.
VANTREL_TYPE(Bonus, Object,
    FIELD(BonusTypeId, "i"),
    FIELD(Date, "d"),
    FIELD(Reward, "r"))

VANTREL_TYPE(UserStatsData, Object,
    FIELD(InvitedUsers, "iu"),
    FIELD(InviterBonuses, "ib"),
    FIELD(LastDepositId, "di"),
    FIELD(Deposits, "p"),
    FIELD(ThirdPartyPayments, "y"),
    FIELD(SpecialOffersBought, "h"),
    FIELD(Achievements, "a"),
    FIELD(AllianceAchievementsExtended, "ex"),
    FIELD(Bonuses, "b"),
    FIELD(MinedResources, "r"),
    FIELD(TreasuresCollected, "t"),
    FIELD(ReachedTop10, "rt"),
    FIELD(WonRating, "wr"),
    FIELD(LiberatedOtherSectors, "l"),
    FIELD(ReinforcementTroopsSent, "rs"),
    FIELD(CaravansSent, "cs"),
    FIELD(FunctionalBuildingsFinished, "f"),
    FIELD(FunctionalBuildingsUpgraded, "fu"),
    FIELD(DecorBuildingsFinished, "d"),
    FIELD(DefensiveBuildingsFinished, "db"),
    FIELD(TechnologiesLearned, "tl"),
    FIELD(TechnologiesUpgraded, "tu"),
    FIELD(InfantryTroopsBuilt, "ti"),
    FIELD(ArmouredTroopsBuilt, "ta"),
    FIELD(ArtilleryTroopsBuilt, "tr"),
    FIELD(AerospaceTroopsBuilt, "tv"),
    FIELD(TrapsTroopsBuilt, "tt"),
    FIELD(AttackingTroopsBuilt, "at"),
    FIELD(DefensiveTroopsBuilt, "dt"),
    FIELD(ReconTroopsBuilt, "it"),
    FIELD(SuccessfulIntelligenceCount, "i"),
    FIELD(FriendsInvitedCount, "fi"),
    FIELD(OwnOffersAccepted, "c"),
    FIELD(CyborgsCreated, "cc"),
    FIELD(DailyQuestCompleted, "dc"),
    FIELD(AllianceDailyQuestCompleted, "ac"),
    FIELD(VipDailyQuestCompleted, "ec"),
    FIELD(InvitationSent, "si"),
    FIELD(RegisteredFriends, "rf"),
    FIELD(FriendsReached15, "fr"),
    FIELD(SuccessfulAttackCount, "j"),
    FIELD(OpenTransactions, "o"),
    FIELD(ClosedTransactions, "ct"),
    FIELD(RecountedAchievements, "ra"),
    FIELD(ClanMembers, "cm"),
    FIELD(LastBattleDate, "lb"),
    FIELD(FilledUserInfo, "kb"),
    FIELD(FreeGifts, "fg"),
    FIELD(GoldMoneyJournal, "gj"),
    FIELD(LastPaymentMethod, "lp"),
    FIELD(PurchasesDefencePower, "dp"),
    FIELD(PurchasesOffencePower, "op"),
    FIELD(ForceSendPayments, "fs"),
    FIELD(DismantledInventoryItems, "pi"))

/// Replaces the player's statistics by a newer version from the server. The server can also set `ForceSendPayments`.
/// Then the client sends all unfinished purchases to the billing service again.
void UserStatsData::Update(UserEditGuard& user, const Ref<UserStatsData>& other) {
    // The three merges must stay before CopyMembers(), which overwrites the old lists that they
    // start from.
    UpdatableUtils::UpdateAll(user, SpecialOffersBought, other->SpecialOffersBought, &SpecialOffer::TypeId);
    // An achievement is identified by its type and level together. For example, type 5 at level 1
    // and type 5 at level 2 are two different entries, so `TypeId` alone would mix them up.
    UpdatableUtils::UpdateAll(
        user, Achievements, other->Achievements,
        [](const auto& a, const auto& b) { return a->TypeId == b->TypeId && a->Level == b->Level; },
        [](UserEditGuard& user, const auto&) { user.Stats().OnAchievementsChanged.Enqueue(); });
    UpdatableUtils::UpdateAll(user, AllianceAchievementsExtended, other->AllianceAchievementsExtended,
                              &AllianceAchievementUserInfo::TypeId);

    // CopyMembers() replaces all members by those of the server. Afterwards, restore these four: the lists are already
    // merged, and only the client counts `DismantledInventoryItems`.
    const auto getKeptMembers = [](UserStatsData& data) {
        // This one list of members serves both for saving and for restoring, so the two can't get
        // out of step. To keep another member, add it here only.
        return std::tie(data.SpecialOffersBought, data.Achievements, data.AllianceAchievementsExtended,
                        data.DismantledInventoryItems);
    };
    // std::tie() returns references, so copy their values.
    const auto oldValues =
        std::apply([](const auto&... values) { return std::tuple(values...); }, getKeptMembers(*this));
    // This also takes over `ForceSendPayments`, so the check below sees the server's value and not
    // an older one.
    UpdatableUtils::CopyMembers(*this, *other);
    // The left side is a tuple of references, so the assignment writes through to the members. For
    // example, if `DismantledInventoryItems` was 7 and the server sent 0, it is 7 again after this
    // line.
    getKeptMembers(*this) = oldValues;
    // Call this only after the restore. Between the copy and the restore, the members hold the
    // server's lists instead of the merged ones.
    user.Stats().ProcessSocialAchievements();
    // An optional without a value isn't equal to true, so a missing flag counts as false.
    const bool sendPayments = ForceSendPayments == true;
    // The flag is cleared once it has been read, so that one request from the server starts the
    // sending only once.
    ForceSendPayments.reset();
    if (sendPayments)
        MainThread::DispatchOrEnqueue("UserStatsData_Update.ForceProcessPayments",
                                      [] { AppModel::Payments().ProcessLost(); });
}

}
