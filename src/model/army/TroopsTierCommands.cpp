#include "model/army/TroopsTierCommands.h"

#include <algorithm>
#include <array>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierNotifications.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(TroopsTierOutput, Object,
    FIELD(TroopsTierLevelInfo, "o"))

VANTREL_TYPE(UpgradeTroopsTierInput, Object,
    FIELD(TierId, "t"))

VANTREL_TYPE(DistributeUpgradePointsInput, Object,
    FIELD(TierId, "t"),
    FIELD(UseBlackMarketItem, "b"),
    FIELD(AttackPointsToApply, "a"),
    FIELD(DefencePointsToApply, "d"),
    FIELD(SpeedPointsToApply, "s"),
    FIELD(CapacityPointsToApply, "p"))

static Ref<const TroopsTier> RequireTier(int32_t tierId) {
    const auto tier = StaticData::Current()->GetTroopsTier(tierId);
    if (!tier) throw ClientLogicException(ErrorCode::TroopsTiers_InvalidTierId, "Invalid tier id specified");
    return tier;
}

/// Stores the level and points of a tier that the server has sent, and notifies the screens. A tier is a group of
/// troops that rise in level together.
static void Update(UserEditGuard& user, int32_t tierId, const TroopsTierOutput& output) {
    if (output.TroopsTierLevelInfo)
        user.TroopsLevels().GetOrInitLevelInfo(tierId)->Update(user, output.TroopsTierLevelInfo);
    user.TroopsLevels().OnChanged.Enqueue();
}

UpgradeTroopsTierCmd::UpgradeTroopsTierCmd(int32_t tierId)
    : UserEditCmd("Troops.UpgradeTroopsTier",
                  MakeInput<UpgradeTroopsTierInput>([&](auto& input) { input.TierId = tierId; })) {}

/// Checks if the upgrade of a tier to the next level can start. A tier is a group of troops that rise in level
/// together. The next level requires experience from battles, level-up points and certain buildings.
void UpgradeTroopsTierCmd::Validate(const UserReadGuard& user, const Ref<UpgradeTroopsTierInput>& input) {
    const int32_t tierId = input->TierId;
    const auto tier = RequireTier(tierId);
    const auto& levels = user.TroopsLevels();
    const auto currentLevelInfo = levels.GetLevelInfo(tierId);
    const auto construction = currentLevelInfo ? currentLevelInfo->ConstructionInfo : nullptr;
    if (construction && construction->ConstructionFinishTime)
        throw ClientLogicException(ErrorCode::TroopsTiers_TierIsAlreadyUpgrading, "Tier is already upgrading");
    const int32_t level = construction ? construction->Level : 1;
    const ClientLogicException notSatisfied(
        ErrorCode::TroopsTiers_TierUpgradeRequirementsAreNotSatisfied,
        Format("One or more of the requirements is not satisfied: tierId = {0}, level = {1}", tierId, level));
    _nextLevel = tier->GetLevelInfo(level + 1);
    if (!_nextLevel) throw notSatisfied;
    // A tier without any experience can't be upgraded, even if the next level requires no experience.
    if (levels.GetTroopsTierExperience(tierId) <= 0 || levels.GetMissingBattleExperience(_nextLevel, tierId) > 0)
        throw ClientLogicException(ErrorCode::TroopsTiers_NotEnoughBattleExperience, "Not enough battle experience");
    if (!levels.IsRequirementsMet(_nextLevel, tierId)) throw notSatisfied;
}

/// Takes the level-up points from the player and starts the upgrade of the tier, which is a group of troops. Doesn't
/// wait for the server's answer.
void UpgradeTroopsTierCmd::PreEdit(UserEditGuard& user, const Ref<UpgradeTroopsTierInput>& input) {
    const auto tier = user.TroopsLevels().GetOrInitLevelInfo(input->TierId);
    const DateTime now = user.Normalization().Time();
    auto& construction = *tier->ConstructionInfo;
    AddUndo(Keep(construction));
    construction.ConstructionStartTime = now;
    construction.ConstructionFinishTime =
        Normalizer::NormalizeTime(now + TimeSpan(0, 0, _nextLevel->ConstructionSeconds));
    construction.SetOriginalConstructionSeconds(_nextLevel->ConstructionSeconds);
    construction.InstantFinish = false;
    user.TroopsLevels().RemoveLevelUpPoints(_nextLevel->LevelUpPointsRequired);
    user.TroopsLevels().OnChanged.Enqueue();
    AddUndo([points = _nextLevel->LevelUpPointsRequired](UserEditGuard& user) {
        user.TroopsLevels().AddLevelUpPoints(points);
        user.TroopsLevels().OnChanged.Enqueue();
    });
}

void UpgradeTroopsTierCmd::Edit(UserEditGuard& user, const Ref<UpgradeTroopsTierInput>& input,
                                const Ref<TroopsTierOutput>& output) {
    Update(user, input->TierId, *output);
}

namespace {

/// Numbers of points for attack, defence, speed and capacity, in this order.
using Points = std::array<int32_t, 4>;

Points GetPoints(const DistributeUpgradePointsInput& input) {
    return {input.AttackPointsToApply, input.DefencePointsToApply, input.SpeedPointsToApply,
            input.CapacityPointsToApply};
}
Points GetPoints(const TroopsTierObjLevelInfo& tier) {
    return {tier.AttackBonus, tier.DefenceBonus, tier.SpeedBonus, tier.CapacityBonus};
}
int32_t Sum(const Points& points) { return points[0] + points[1] + points[2] + points[3]; }

/// Sets how many upgrade points a tier of troops uses for each property, like attack or defence. The other points stay
/// available for later.
void SetPoints(TroopsTierObjLevelInfo& tier, const Points& points) {
    tier.UnappliedPoints += Sum(GetPoints(tier)) - Sum(points);
    const auto [attack, defence, speed, capacity] = points;
    tier.AttackBonus = attack;
    tier.DefenceBonus = defence;
    tier.SpeedBonus = speed;
    tier.CapacityBonus = capacity;
}

/// Checks a new distribution of the upgrade points of a tier, which is a group of troops. Throws if the tier doesn't
/// have enough points. The input contains the new total for each property, such as attack or defence, so points that
/// are already used are available again. Some tiers accept only attack points or only defence points.
void CheckPoints(const DistributeUpgradePointsInput& input, const Ref<TroopsTierObjLevelInfo>& currentLevelInfo) {
    RequireTier(input.TierId);
    const auto takesPoints = [&](TroopsKindId kind) { return TroopsLevelWrapper::TakesPointsOf(kind, input.TierId); };
    if (input.AttackPointsToApply > 0 && !takesPoints(TroopsKindId::Attacking))
        throw ClientLogicException(ErrorCode::TroopsTiers_CanNotApplyAttackPointsOnDefensiveTroops,
                                   "Can not apply attack points to defensive troops");
    if (input.DefencePointsToApply > 0 && !takesPoints(TroopsKindId::Defensive))
        throw ClientLogicException(ErrorCode::TroopsTiers_CanNotApplyDefencePointsOnAttackingTroops,
                                   "Can not apply defence points to attacking troops");
    const auto points = GetPoints(input);
    if (std::ranges::min(points) < 0)
        throw ClientLogicException(ErrorCode::TroopsTiers_WrongPointsCountToDistribute, "Wrong points count passed");
    const int32_t availablePoints =
        currentLevelInfo ? Sum(GetPoints(*currentLevelInfo)) + currentLevelInfo->UnappliedPoints : 0;
    if (Sum(points) > availablePoints)
        throw ClientLogicException(ErrorCode::TroopsTiers_CanNotDistributeMorePointsThanUnapplied,
                                   "User can not distribute more points than the count of the unapplied ones");
}

}

/// Creates the command that uses points to improve the troops of a tier. `method` is the name of the server's function.
/// The numbers of points are the new totals, not the points to add.
DistributeUpgradePointsCmd::DistributeUpgradePointsCmd(const char* method, int32_t tierId, int32_t attackPointsToApply,
                                                       int32_t defencePointsToApply, bool useBlackMarketItem)
    : UserEditCmd(method, MakeInput<DistributeUpgradePointsInput>([&](auto& input) {
                      input.TierId = tierId;
                      input.UseBlackMarketItem = useBlackMarketItem;
                      input.AttackPointsToApply = attackPointsToApply;
                      input.DefencePointsToApply = defencePointsToApply;
                  })) {}

/// Checks if the player can use upgrade points to improve a tier, which is a group of troops. For each property, like
/// attack or defence, the input contains the new total of used points. No total can be lower than before, because
/// moving used points to another property requires an item and `RedistributeUpgradePointsCmd`.
void DistributeUpgradePointsCmd::Validate(const UserReadGuard& user, const Ref<DistributeUpgradePointsInput>& input) {
    const auto currentLevelInfo = user.TroopsLevels().GetLevelInfo(input->TierId);
    CheckPoints(*input, currentLevelInfo);
    const auto newPoints = GetPoints(*input);
    if (Sum(newPoints) < 1)
        throw ClientLogicException(ErrorCode::TroopsTiers_WrongPointsCountToDistribute, "Wrong points count passed");
    if (!currentLevelInfo || currentLevelInfo->UnappliedPoints == 0)
        throw ClientLogicException(ErrorCode::TroopsTiers_NoPointsToDistribute,
                                   "There are no unapplied points to distribute");
    const auto oldPoints = GetPoints(*currentLevelInfo);
    const bool isNoneLower =
        std::ranges::equal(oldPoints, newPoints, std::ranges::less_equal());  // old <= new for each
    if (!isNoneLower)
        throw ClientLogicException(ErrorCode::TroopsTiers_CanNotSubtractAlreadyDistributedPoints,
                                   "Can not substract points from any tier");
}

void DistributeUpgradePointsCmd::PreEdit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input) {
    const auto tier = user.TroopsLevels().GetOrInitLevelInfo(input->TierId);
    AddUndo([](UserEditGuard& user) { user.TroopsLevels().OnChanged.Enqueue(); });
    AddUndo(Keep(*tier));
    SetPoints(*tier, GetPoints(*input));
    user.TroopsLevels().OnChanged.Enqueue();
}

void DistributeUpgradePointsCmd::Edit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input,
                                      const Ref<TroopsTierOutput>& output) {
    Update(user, input->TierId, *output);
}

static constexpr auto RedistributionItem = static_cast<int32_t>(BlackMarketItemId::RedistributeTroopsTierUpgradePoints);

void RedistributeUpgradePointsCmd::Validate(const UserReadGuard& user,
                                            const Ref<DistributeUpgradePointsInput>& input) {
    CheckPoints(*input, user.TroopsLevels().GetLevelInfo(input->TierId));
    if (!user.BlackMarket().HasItems(RedistributionItem))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "User does not have required item");
}

void RedistributeUpgradePointsCmd::PreEdit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input) {
    DistributeUpgradePointsCmd::PreEdit(user, input);
    AddUndo(user.BlackMarket().UseItem(RedistributionItem));
}

BoostTarget BuyTroopsTierLevelBoostCmd::Target() const { return {BoostTypeId::InstantTroopsTierUpgrade, _tierId}; }
/// Throws if this tier (a group of troops) isn't being upgraded, because there is nothing to shorten then. Also stores
/// the level that the upgrade leads to in `input`, because the server needs it.
void BuyTroopsTierLevelBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput& input) {
    const auto levelInfo = user.TroopsLevels().GetLevelInfo(_tierId);
    if (!levelInfo || !levelInfo->ConstructionInfo)
        throw ClientLogicException(ErrorCode::TroopsTiers_TierIsNotFound, "Troops tier is not found");
    if (!Features()->TroopsLevels->Enabled) throw ClientLogicException("TroopsLevels feature is disabled");
    if (!TroopsLevelWrapper::IsTroopUpdateInProgress(levelInfo))
        throw ClientLogicException("Troops tier is not upgrading");
    input.RequestedObjectLevel = levelInfo->Level() + 1;
}

void BuyTroopsTierLevelBoostCmd::Boost(UserEditGuard& user) {
    Shorten(user, user.TroopsLevels().GetLevelInfo(_tierId)->ConstructionInfo, EndNotification::Keep);
}

void BuyTroopsTierLevelBoostCmd::OnBoosted(UserEditGuard& user) {
    // The event at the end of the upgrade doesn't notify the player if the upgrade was finished early.
    if (user.TroopsLevels().GetOrInitLevelInfo(_tierId)->ConstructionInfo->InstantFinish)
        user.Notifications().Enqueue(New<TroopsTierUpgradeFinishedNotification>(_tierId));
}

}
