#include "model/market/ImprovementCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyCaravansCapacityInput, Object, FIELD(CaravansBoostId, "i"))
VANTREL_TYPE(BuyExperienceOutput, Object,
    FIELD(GoldMoney, "Item1"),
    FIELD(Experience, "Item2"))
VANTREL_TYPE(BuyExtraFavoriteUsersInput, Object, FIELD(BoostId, "i"))

static constexpr auto CannotPay = "Not enough resources to buy offer";

/// Tells the player about the purchase and reports it to the analytics.
static void ReportPurchase(UserEditGuard& user, const Payment& payment) {
    user.Notifications().Enqueue(New<BlackMarketItemBoughtNotification>());
    payment.Report();
}

BuyCaravansCapacityBoostCmd::BuyCaravansCapacityBoostCmd(CaravansCapacityBoostTypeId typeId)
    : UserEditCmd("BlackMarket.BuyCaravansCapacity",
                  MakeInput<BuyCaravansCapacityInput>([&](auto& input) { input.CaravansBoostId = typeId; })),
      _payment(FirebaseItemCategory::CaravanCapacity) {
    EventCategory = EventCategory::Shop;
}

static int32_t MaxCapacityBoost() { return StaticData::Current()->KnownUsersData->MaxCaravansCapacityBoost; }

/// Checks if the player can buy a higher capacity for caravans, so that they carry more resources forever. There is a
/// limit for the total increase.
void BuyCaravansCapacityBoostCmd::Validate(const UserReadGuard& user, const Ref<BuyCaravansCapacityInput>& input) {
    const auto& boosts = StaticData::Current()->BlackMarketData->CaravansCapacityBoosts;
    if (boosts)
        _boost = boosts.FirstOrDefault([&](const auto& boost) { return boost->TypeId == input->CaravansBoostId; });
    if (!_boost)
        throw ClientLogicException(ErrorCode::BlackMarket_InvalidCaravansCapacityBoostId, "Invalid caravans boost id");
    _payment.Require(user, _boost->Price, CannotPay);
    if (user.ConstructionData()->CaravanCapacityPercentBoost >= MaxCapacityBoost())
        throw ClientLogicException(ErrorCode::BlackMarket_CaravansCapacityBoostLimitReached, "Maximum boost reached");
}

/// Takes the price and increases the capacity before the server has answered.
void BuyCaravansCapacityBoostCmd::PreEdit(UserEditGuard& user, const Ref<BuyCaravansCapacityInput>&) {
    // A new capacity makes the client compute all bonuses of the player again (`UpdateAcceleration`), which can change
    // the training times of troops. This undo step restores the old times.
    AddUndo(ConstructionSteps::KeepTrainingTimes(user));
    AddUndo(_payment.Pay(user));
    const auto setBoost = [](UserEditGuard& user, std::optional<int32_t> percent) {
        user.ConstructionData()->CaravanCapacityPercentBoost = percent;
        user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
        user.Construction().CaravanCapacityPercentBoostChanged.Enqueue();
    };
    const auto oldBoost = user.ConstructionData()->CaravanCapacityPercentBoost;
    // Change() calls `setBoost` with the new value now, and with the old value in the undo step.
    AddUndo(Change(user, oldBoost, std::min(oldBoost.value_or(0) + _boost->BoostValue, MaxCapacityBoost()), setBoost));
}

void BuyCaravansCapacityBoostCmd::Finish(UserEditGuard& user, const Ref<BuyCaravansCapacityInput>&) {
    ReportPurchase(user, _payment);
}

BuyExperienceCmd::BuyExperienceCmd()
    : UserEditCmd("BlackMarket.BuyExperience", AppModel::ReadUser().Experience().Level() + 1),
      _payment(FirebaseItemCategory::BuyExperience) {}

/// Checks if the player can buy the experience that is missing for the next level, and calculates the price. The
/// settings can limit the amount of experience. They can also forbid the purchase to players who have reached a certain
/// level. Doesn't check if the player has enough resources, because the server does this.
void BuyExperienceCmd::Validate(const UserReadGuard& user, const int32_t& level) {
    // The player may have reached a new level since the price was shown. The next level costs more, so refuse the
    // purchase.
    if (user.Experience().Level() + 1 != level)
        throw ClientLogicException(ErrorCode::BlackMarket_SaleableExperienceLevelMismatch, "Level is already reached");
    const auto& settings = *Features()->BlackMarket;
    if (settings.SaleableExperienceMaxLevel > 0 && user.Experience().Level() >= settings.SaleableExperienceMaxLevel)
        throw ClientLogicException(ErrorCode::BlackMarket_SaleableExperienceMaxLevelReached,
                                   "Saleable experience max level reached");
    _experience = std::min<int64_t>(user.Experience().GetNeededExperience(), settings.SaleableExperienceMaxCount);
    _payment.SetPrice(user.Shop().GetExperiencePrice());
}

/// Takes the price and adds the experience before the server has answered. Bought experience doesn't count for
/// tournaments.
void BuyExperienceCmd::PreEdit(UserEditGuard& user, const int32_t&) {
    AddUndo(_payment.Pay(user));
    AddUndo([addedPoints = user.Experience().AddPoints(_experience, /*addToTournament=*/false)](UserEditGuard& user) {
        user.Experience().RemovePoints(*addedPoints, /*addToTournament=*/false);
    });
    AddUndo(user.Wisdom().AddPoints(_experience));
}

BuyExtraFavoriteUsersCmd::BuyExtraFavoriteUsersCmd(ExtraFavoriteUsersBoostTypeId typeId)
    : UserEditCmd("BlackMarket.BuyExtraFavoriteUsers",
                  MakeInput<BuyExtraFavoriteUsersInput>([&](auto& input) { input.BoostId = typeId; })),
      _payment(FirebaseItemCategory::BuyExtraFavoriteUsers) {
    EventCategory = EventCategory::Shop;
}

static int32_t MaxExtraFavorites() { return StaticData::Current()->KnownUsersData->MaxExtraFavoriteUsersLimit; }

/// Checks if the player can buy room for more favourites, which are other players that the player has marked. There is
/// a limit for the total number.
void BuyExtraFavoriteUsersCmd::Validate(const UserReadGuard& user, const Ref<BuyExtraFavoriteUsersInput>& input) {
    _boost = StaticData::Current()->BlackMarketData->GetExtraFavoriteUsersBoost(static_cast<int32_t>(input->BoostId));
    if (!_boost)
        throw ClientLogicException(ErrorCode::BlackMarket_InvalidExtraFavoriteUsersBoostId,
                                   "Invalid favorites boost id");
    _payment.Require(user, _boost->Price, CannotPay);
    if (user.KnownUsers().ExtraFavoriteUsersCount() >= MaxExtraFavorites())
        throw ClientLogicException(ErrorCode::BlackMarket_MaximumExtraFavoriteUsersReached,
                                   "Maximum extra favorite users reached");
}

/// Takes the price and raises the possible number of favourites before the server has answered.
void BuyExtraFavoriteUsersCmd::PreEdit(UserEditGuard& user, const Ref<BuyExtraFavoriteUsersInput>&) {
    const auto setCount = [](UserEditGuard& user, int32_t count) {
        user.KnownUsers().SetExtraFavoriteUsersCount(count);
        user.KnownUsers().OnFavoriteUsersChanged.Enqueue();
    };
    const int32_t oldCount = user.KnownUsers().ExtraFavoriteUsersCount();
    AddUndo(Change(user, oldCount, std::min(oldCount + _boost->BoostValue, MaxExtraFavorites()), setCount));
    AddUndo(_payment.Pay(user));
}

void BuyExtraFavoriteUsersCmd::Finish(UserEditGuard& user, const Ref<BuyExtraFavoriteUsersInput>&) {
    ReportPurchase(user, _payment);
}

BuySkillPointsCmd::BuySkillPointsCmd(int32_t count)
    : UserEditCmd("BlackMarket.BuySkillPoints", count), _payment(FirebaseItemCategory::BuySkillPoints) {
    EventCategory = EventCategory::Shop;
}

void BuySkillPointsCmd::Validate(const UserReadGuard& user, const int32_t& count) {
    const double price = StaticData::Current()->BlackMarketData->SkillPointBlackCrystalPrice;
    _payment.Require(user, Resources::FromBlackCrystals(price * count), CannotPay);
}

void BuySkillPointsCmd::PreEdit(UserEditGuard& user, const int32_t& count) {
    AddUndo(_payment.Pay(user));
    AddUndo(Raise(user.Skills().Edit(), &UserSkillData::SkillPoints, count));
}

void BuySkillPointsCmd::Finish(UserEditGuard& user, const int32_t&) { ReportPurchase(user, _payment); }

}
