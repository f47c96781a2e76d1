#include "screens/troops/training/UnitRankContext.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierBattleInfo.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(UnitRankContext, RefreshableContext,
    FIELD(HasRank), FIELD(IsMaxLevel), FIELD(CanLevelUp), FIELD(HasBattleExp), FIELD(CanOpenUpgradeBuilding),
    FIELD(Rank), FIELD(UnappliedPoints), FIELD(CurrentExp), FIELD(NextLevelExp), FIELD(IncrementExp),
    FIELD(CurrentExpString), FIELD(NextLevelExpString), METHOD(OnLevelUpClicked))

static bool HasRanks() { return Features()->TroopsLevels->Enabled; }

/// Returns the experience that troops with the rank `level` need for their next rank. The last rank has no next one.
/// For the last rank, returns the experience that this rank itself required.
static double GetRequiredExperience(const TroopsTier& tier, int32_t level) {
    const auto next = tier.GetLevelInfo(std::min(level + 1, tier.LevelsCount()));
    return next ? static_cast<double>(next->BattleExperienceRequired) : 0;
}

bool UnitRankInfoProvider::IsRankVisible(TroopsOwnerType owner) const { return owner == TroopsOwnerType::Own; }

/// Returns the current rank of these troops and their experience. Troops with the last rank can't rise any more, so
/// their experience is shown as complete.
UnitRank UnitRankInfoProvider::GetRank(const UserReadGuard& user, const TroopsTier& tier) const {
    const auto& levels = user.TroopsLevels();
    const auto tierId = static_cast<int32_t>(tier.Id);
    const auto info = levels.GetLevelInfo(tierId);
    const int32_t level = info && info->ConstructionInfo ? info->Level() : 1;
    const auto next = tier.GetLevelInfo(level + 1);
    return {.Level = level,
            .LevelToShow = level,
            .CanLevelUp = next && !levels.IsTroopUpdateInProgress(info) && levels.IsRequirementsMet(next, tierId),
            .UnappliedPoints = info ? info->UnappliedPoints : 0,
            .CurrentExp = next ? levels.GetTroopsTierExperience(tierId) : GetRequiredExperience(tier, level),
            .NextLevelExp = GetRequiredExperience(tier, level)};
}

/// Returns the rank that the troops had in a battle, and their experience after it. If the player has raised the rank
/// since the battle, this experience is used up. `CanLevelUp` is then false.
UnitRank BattleResultUnitRankInfoProvider::GetRank(const UserReadGuard& user, const TroopsTier& tier) const {
    if (!_report) return {.LevelToShow = _levelToShow};
    const double requiredExperience = GetRequiredExperience(tier, _report->Level);
    const double experienceAfterBattle = _report->ExperienceTierTotalAfter.value_or(0);
    const auto currentInfo = user.TroopsLevels().GetLevelInfo(static_cast<int32_t>(tier.Id));
    const bool hasStillSameRank = !currentInfo || currentInfo->Level() == _report->Level;
    const bool isLastRank = _report->Level >= tier.LevelsCount();
    return {.Level = _report->Level,
            .LevelToShow = _levelToShow,
            .CanLevelUp = hasStillSameRank && requiredExperience <= experienceAfterBattle,
            .CurrentExp = isLastRank ? requiredExperience : experienceAfterBattle,
            .NextLevelExp = requiredExperience,
            .IncrementExp = _report->Experience.value_or(0)};
}
bool BattleResultUnitRankInfoProvider::HasBattleExp(TroopsOwnerType owner) const {
    return owner == TroopsOwnerType::Own;
}

void UnitRankContext::Set(const Ref<const SceneObjectType>& troops, const Ref<IRankInfoProvider>& provider,
                          TroopsOwnerType owner) {
    const auto data = StaticData::Current();
    SetTier(troops ? data->GetTroopsTier(data->GetTroopsTierId(troops->Id)) : nullptr, provider, owner);
}

void UnitRankContext::SetTier(const Ref<const TroopsTier>& tier, const Ref<IRankInfoProvider>& provider,
                              TroopsOwnerType owner) {
    _tier = tier;
    _provider = provider;
    _owner = owner;
    MarkAsDirtyAndResubscribe();
}

void UnitRankContext::Subscribe(const UserReadGuard& user) {
    if (HasRanks()) Subscriber.Enable(user.TroopsLevels().OnChanged);
}

/// Shows the rank and the experience of a troop type. Also shows whether the player can raise the rank, or has points
/// from an earlier rank that aren't used yet (`UnappliedPoints`).
void UnitRankContext::Refresh(const UserReadGuard& user) {
    HasRank.Set(HasRanks() && _tier && _provider->IsRankVisible(_owner));
    CanOpenUpgradeBuilding.Set(false);
    if (!HasRank) return;
    const auto rank = _provider->GetRank(user, *_tier);
    Rank.Set(rank.LevelToShow);
    IsMaxLevel.Set(rank.Level >= _tier->LevelsCount());
    UnappliedPoints.Set(rank.UnappliedPoints);
    HasBattleExp.Set(_provider->HasBattleExp(_owner));
    const auto current = static_cast<int64_t>(std::floor(rank.CurrentExp));
    const auto next = static_cast<int64_t>(RoundHalfToEven(rank.NextLevelExp));
    CanLevelUp.Set(_owner == TroopsOwnerType::Own && rank.CanLevelUp && current >= next);
    CanOpenUpgradeBuilding.Set(CanLevelUp || UnappliedPoints != 0);
    NextLevelExp.Set(next);
    CurrentExp.Set(std::min(current, next));
    IncrementExp.Set(static_cast<int64_t>(rank.IncrementExp));
    CurrentExpString.Set(FormatHelper::Amount(CurrentExp));
    NextLevelExpString.Set(FormatHelper::Amount(next));
}

/// Opens the building that raises the rank of these troops, or describes it if the player hasn't built it.
void UnitRankContext::OnLevelUpClicked() {
    if (!_tier) return;
    const auto user = AppModel::ReadUser();
    const int32_t typeId = user.TroopsLevels().GetUpgradeTroopsBuildingId(static_cast<int32_t>(_tier->Id));
    constexpr int32_t NoBuilding = -1, MinLevel = 1;
    if (typeId == NoBuilding) return;
    const auto building = user.Sector().GetBuildingByType(typeId, MinLevel);
    if (building)
        AppViewModel::Forms()->Open(New<BattleExpState>(UserRef(user, building)));
    else
        FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(typeId));
}

}
