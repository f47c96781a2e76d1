#include "model/map/TowerUpgradeCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ContributeResourcesInput, Object,
    FIELD(TowerId, "t"),
    FIELD(Resources, "r"),
    FIELD(StartUpgrade, "s"))

VANTREL_TYPE(ContributeFortificationResourcesInput, Object,
    FIELD(TowerId, "t"),
    FIELD(Resources, "r"),
    FIELD(FortificationTypeId, "f"),
    FIELD(StartUpgrade, "s"))

VANTREL_TYPE(BoostTowerUpgradeInput, Object,
    FIELD(TowerId, "t"),
    FIELD(FortificationTypeId, "f"),
    FIELD(BoostId, "r"))

static constinit Logger Log("TowerUpgradeCommands");

/// The item id that the statistics expect for payments that don't buy an item.
static constexpr int64_t NoItemId = -1;

/// Checks the offer. The player can offer either only gold, or equal amounts of titanite, uranium and money.
static void ValidateOffer(const Resources& offer) {
    const auto allowed = offer.GoldMoney > 0 ? Resources::FromGoldMoney(offer.GoldMoney)
                                             : Resources::FromTUM(offer.Money, offer.Money, offer.Money);
    if (offer.Money < 0 || !offer.Equals(*allowed))
        throw ClientLogicException(ErrorCode::Generic_WrongResources, "Wrong resources");
}

/// Checks if the player can still contribute resources today. The daily limit doesn't apply to gold. It also doesn't
/// apply if the price is already paid and the player only starts the upgrade.
static void ValidateDailyLimit(const UserReadGuard& user, const Resources& offer, bool startUpgrade) {
    const bool onlyStartsUpgrade = startUpgrade && offer.IsEmpty();
    if (offer.GoldMoney > 0 || onlyStartsUpgrade) return;
    if (user.Alliance().TowerUpdatesToday() >= user.Alliance().GetTowerUpdateLimit())
        throw ClientLogicException(ErrorCode::Location_ExceedDailyLimitForTowerUpdates, "Tower upgrade limit exceeded");
}

static void ValidateMembership(const UserReadGuard& user) {
    if (!user.Alliance().UserInAlliance())
        throw ClientLogicException(ErrorCode::Location_UserIsNotInAlliance, "User is not in alliance");
}

static void ValidateFortificationType(TowerFortificationTypeId typeId) {
    if (typeId < TowerFortificationTypeId::Infantry || typeId > TowerFortificationTypeId::Aerospace)
        throw ClientLogicException("Invalid TowerFortificationTypeId");
}

/// Adds 1 to the number of contributions that the player has made today, and returns the undo step.
static Action<UserEditGuard&> CountContribution(UserEditGuard& user) {
    const auto addToCount = [](UserEditGuard& user, int32_t count) {
        user.Alliance().SetTowerUpdatesToday(user.Alliance().TowerUpdatesToday() + count);
    };
    addToCount(user, 1);
    return [addToCount](UserEditGuard& user) { addToCount(user, -1); };
}

static Ref<ResourceTransfer> MakeTransfer(const UserReadGuard& user, DateTime date, const Resources& resources) {
    const auto transfer = New<ResourceTransfer>();
    transfer->UserId = user.Id();
    transfer->Date = date;
    transfer->Resources = resources.Clone();
    return transfer;
}

ContributeResourcesCmd::ContributeResourcesCmd(int64_t towerId, const Resources& resources, bool startUpgrade)
    : UserEditCmd("ContributeResources", MakeInput<ContributeResourcesInput>([&](auto& input) {
                      input.TowerId = towerId;
                      input.Resources = resources.Clone();
                      input.StartUpgrade = startUpgrade;
                  })) {
    EventCategory = vantrel::EventCategory::Locations;
}

/// Checks if the player can contribute resources to the next level of a tower. The members of an alliance pay for the
/// level together.
void ContributeResourcesCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto& offer = *input->Resources;
    if (!user.Resources().IsEnough(input->Resources))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources");
    ValidateOffer(offer);
    ValidateMembership(user);
    // Players who were only invited have a rank, but aren't members yet, so they can't contribute.
    const auto rank = user.Alliance().UserRankId();
    if (rank == AllianceMemberRankId::Invited)
        throw ClientLogicException(ErrorCode::Location_UserIsNotInAlliance, "User is not in alliance");
    // Members can't contribute during their trial period. This doesn't apply to the leader.
    if (user.Alliance().UserIsTrial() && rank != AllianceMemberRankId::Leader)
        throw ClientLogicException(ErrorCode::Location_NotEnoughTimeInAllianceToContributeResources,
                                   "User is not enough time in alliance");
    ValidateDailyLimit(user, offer, input->StartUpgrade);
}

void ContributeResourcesCmd::PreEdit(UserEditGuard& user, const Input& input) {
    if (input->Resources->GoldMoney == 0) AddUndo(CountContribution(user));
    AddUndo(Payment::Pay(user, input->Resources));
}

void ContributeResourcesCmd::Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) {
    // PreEdit() has taken all offered resources from the player. Give the player back the part that the server didn't
    // accept.
    if (accepted) user.Resources().Add(*(input->Resources - accepted));
}

/// Adds resources for the tower's next level. If `startUpgrade` is true and the full price is paid, the upgrade starts.
/// The server's settings decide whether the upgrade takes time.
static void AddToNextLevel(LocationTowerData& tower, const UserReadGuard& user, const Resources& resources,
                           bool startUpgrade, DateTime now) {
    const auto added = tower.AddResources(resources);
    tower.AddResourcesHistory(MakeTransfer(user, now, *added));
    const bool canStart = startUpgrade && tower.IsFullResourcesStorage();
    if (!canStart) return;
    if (Features()->Towers->DelayUpgradeEnabled)
        tower.StartUpgrade(now);
    else
        tower.FinishUpgrade();
}

/// Updates the tower after the player has contributed gold or other resources. Gold finishes the next level at once. If
/// the player has offered too little gold, the server accepts none, and the tower stays unchanged. Other resources are
/// collected until the price of the next level is paid.
static void UpdateTower(const UserReadGuard& user, const ContributeResourcesInput& input,
                        const Resources& acceptedResources) {
    const auto tower = user.Locations().FindTower(input.TowerId);
    if (!tower) return Log.Error("ContributeResourcesCmd: Location do not fineded");
    const auto now = AppModel::ServerTime().UtcNow();
    const bool isOfferWithoutGold = input.Resources->GoldMoney == 0;
    const bool isUpgrading = tower->UpgradeFinishTime.has_value();
    if (acceptedResources.GoldMoney > 0) {
        tower->FinishUpgrade();
        tower->AddResourcesHistory(MakeTransfer(user, now, acceptedResources));
    } else if (isOfferWithoutGold && !isUpgrading) {  // the next level can be paid only after the current upgrade
        AddToNextLevel(*tower, user, acceptedResources, input.StartUpgrade, now);
    }
    AppModel::LocationNotes().Update(*user.Locations()[input.TowerId]);
}

/// Adds the contributed resources to the tower. This is also necessary after a full refresh of the player's state,
/// because towers aren't part of this state. `accepted` is the amount that the server has accepted, which can be less
/// than the player has offered. If `accepted` is null, the server has accepted everything.
void ContributeResourcesCmd::Finish(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) {
    const auto& resources = accepted ? accepted : input->Resources;
    UpdateTower(user, *input, *resources);
    user.Buying().UpdateCityBuyables();  // the next level of the alliance's city can require upgraded towers
    user.Locations().LocationsChanged.Enqueue();
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::ContributeResources, resources, NoItemId);
}

/// Creates the command that gives resources for the next level of a fortification. If `startUpgrade` is true and the
/// full price is paid, the upgrade starts now.
ContributeFortificationResourcesCmd::ContributeFortificationResourcesCmd(int64_t towerId, const Resources& resources,
                                                                         TowerFortificationTypeId fortificationTypeId,
                                                                         bool startUpgrade)
    : UserEditCmd("ContributeFortificationResources",
                  MakeInput<ContributeFortificationResourcesInput>([&](auto& input) {
                      input.TowerId = towerId;
                      input.Resources = resources.Clone();
                      input.FortificationTypeId = fortificationTypeId;
                      input.StartUpgrade = startUpgrade;
                  })) {}

/// Checks if the player can contribute resources to a fortification of a tower. Each fortification has its own level.
/// The members of the alliance pay for the next level together.
void ContributeFortificationResourcesCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!Features()->Towers->FortificationEnabled) throw ClientLogicException("Fortification is diesabled");
    ValidateFortificationType(input->FortificationTypeId);
    ValidateOffer(*input->Resources);
    ValidateMembership(user);
    ValidateDailyLimit(user, *input->Resources, input->StartUpgrade);
}

void ContributeFortificationResourcesCmd::PreEdit(UserEditGuard& user, const Input&) {
    AddUndo(CountContribution(user));
}

void ContributeFortificationResourcesCmd::Edit(UserEditGuard& user, const Input&, const Ref<Resources>& accepted) {
    if (accepted) user.Resources().Subtract(*accepted);
}

/// Adds the resources that the server has accepted to the fortification. Gold buys the next level at once. Other
/// resources are collected until the price of the next level is paid. Then the upgrade starts, if the player has asked
/// for this. Does nothing if the alliance has lost the tower in the meantime, or if the fortification can't be
/// upgraded.
static void UpdateFortification(const UserReadGuard& user, const ContributeFortificationResourcesInput& input,
                                const Resources& acceptedResources) {
    const auto tower = user.Locations().FindTower(input.TowerId);
    if (!tower) return;
    const auto location = user.Locations()[input.TowerId];
    if (location->GameData->OccupantAllianceId != user.Alliance().UserAllianceId()) return;
    const auto now = user.Normalization().Time();
    auto& fortification = tower->GetOrAddFortification(input.FortificationTypeId);
    const bool canBeUpgraded =
        !fortification.IsMaxLevel() && LocationWrapper::AreConditionsMet(*location, input.FortificationTypeId);
    if (!canBeUpgraded) return;
    if (acceptedResources.GoldMoney > 0) {
        fortification.FinishUpgrade();
        fortification.AddResourcesHistory(MakeTransfer(user, now, acceptedResources));
        return;
    }
    // The next level can be paid only after the current upgrade.
    if (fortification.FinishUpgradeTime) return;
    // Only one fortification of a tower can be upgraded at a time. So ignore a request to start this upgrade while
    // another one is running.
    if (input.StartUpgrade && user.Locations().IsAnyFortificationInProgress(*location)) return;
    const auto added = fortification.AddResources(acceptedResources);
    if (input.StartUpgrade && fortification.IsFullResourcesStorage()) fortification.StartUpgrade(now);
    if (!added->IsEmpty()) fortification.AddResourcesHistory(MakeTransfer(user, now, *added));
}

void ContributeFortificationResourcesCmd::Finish(UserEditGuard& user, const Input& input,
                                                 const Ref<Resources>& accepted) {
    if (accepted) UpdateFortification(user, *input, *accepted);
    user.Locations().LocationsChanged.Enqueue();
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::FortificationResources, accepted, NoItemId);
}

/// Creates the command that uses an item to shorten an upgrade. Without a `fortificationTypeId`, the item shortens the
/// upgrade of the tower itself.
BoostTowerUpgradeCmd::BoostTowerUpgradeCmd(int64_t towerId, std::optional<TowerFortificationTypeId> fortificationTypeId,
                                           BlackMarketItemId itemId)
    : UserEditCmd("TowerManager.BoostUpgrade", MakeInput<BoostTowerUpgradeInput>([&](auto& input) {
                      input.TowerId = towerId;
                      input.FortificationTypeId = fortificationTypeId;
                      input.BoostId = itemId;
                  })) {}

/// Returns by how much the item shortens an upgrade, or null if the item can't shorten upgrades.
static Ref<const BoostTowerUpgradeData> GetUpgradeBoost(BlackMarketItemId itemId) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(itemId);
    return item ? item->BoostTowerUpgradeData : nullptr;
}

void BoostTowerUpgradeCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!GetUpgradeBoost(input->BoostId))
        throw ClientLogicException(Format("Item is not upgrade booster {0}", input->BoostId));
    ValidateMembership(user);
    if (input->FortificationTypeId) ValidateFortificationType(*input->FortificationTypeId);
}

void BoostTowerUpgradeCmd::PreEdit(UserEditGuard& user, const Input& input) {
    AddUndo(user.BlackMarket().UseItem(input->BoostId));
}

/// Shortens the remaining time of an upgrade. Depending on the item, `BoostValue` is a number of seconds, or a part of
/// the remaining time (0.5 means half of it). Both the start and the end become earlier, so the upgrade looks as if it
/// had started earlier, and its progress increases. Returns true if the upgrade is complete now. Returns false if there
/// is no upgrade.
static bool ShortenUpgrade(std::optional<DateTime>& start, std::optional<DateTime>& finish,
                           const BoostTowerUpgradeData& boost, DateTime now) {
    if (!start || !finish) return false;
    const double savedSeconds = boost.IsFactor ? boost.BoostValue * (*finish - now).TotalSeconds() : boost.BoostValue;
    start = start->AddSeconds(-savedSeconds);
    finish = finish->AddSeconds(-savedSeconds);
    return *finish <= now;
}

/// Shortens the upgrade of a tower or of one of its fortifications, after the player has used an item for this.
void BoostTowerUpgradeCmd::Finish(UserEditGuard& user, const Input& input) {
    const auto boost = GetUpgradeBoost(input->BoostId);
    const auto now = user.Normalization().Time();
    if (const auto tower = user.Locations().FindTower(input->TowerId)) {
        if (!input->FortificationTypeId) {
            const bool isComplete = ShortenUpgrade(tower->UpgradeStartTime, tower->UpgradeFinishTime, *boost, now);
            if (isComplete) tower->FinishUpgrade();
        } else if (const auto fortification = tower->GetFortification(*input->FortificationTypeId)) {
            const bool isComplete =
                ShortenUpgrade(fortification->StartUpgradeTime, fortification->FinishUpgradeTime, *boost, now);
            if (isComplete) fortification->FinishUpgrade();
        }
        AppModel::LocationNotes().Update(*user.Locations()[input->TowerId]);
    }
    user.Locations().LocationsChanged.Enqueue();
}

}
