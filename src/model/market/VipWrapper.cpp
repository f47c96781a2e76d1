#include "model/market/VipWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserVipData.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(VipWrapper)

static constinit Logger Log("VipWrapper");

/// The item that the player receives for each new VIP level. It activates the level or extends its time.
static constexpr auto LevelActivatorId = static_cast<int32_t>(BlackMarketItemId::VipActivator1DayBonus);

static Ref<const VipLevelInfo> LevelInfo(int32_t level) {
    const auto& levels = StaticData::Current()->VipData;
    return levels ? levels->GetVipLevelInfo(level) : nullptr;
}

bool VipWrapper::HasData() const { return GameData().VipData != nullptr; }

int32_t VipWrapper::VipLevel() const { return HasData() ? GameData().VipData->VipLevel : 0; }

Ref<VipState> VipWrapper::ActiveState() const { return HasData() ? GameData().VipData->ActiveState : nullptr; }
int32_t VipWrapper::VipPoints() const { return HasData() ? GameData().VipData->VipPoints : 0; }
int32_t VipWrapper::VipPointsToAddNext() const { return HasData() ? GameData().VipData->VipPointsToAddNext : 0; }
int32_t VipWrapper::DaysInSeries() const { return HasData() ? GameData().VipData->DaysInSeries : 0; }

Ref<const VipLevelInfo> VipWrapper::ActiveLevel() const {
    const auto& data = GameData().VipData;
    const auto configuration = StaticData::Current();
    return data && data->ActiveState && configuration->VipData ? configuration->VipData->GetVipLevelInfo(data->VipLevel)
                                                               : nullptr;
}

int32_t VipWrapper::GetCaravanCapacityBonus() const {
    const auto level = ActiveLevel();
    return level ? level->CaravanCapacityBonus : 0;
}

int32_t VipWrapper::GetRobberyCounterBonus() const {
    const auto level = ActiveLevel();
    return level ? level->RobberyCountBonus : 0;
}

double VipWrapper::GetMonsterSpeedBonus() const {
    const auto level = ActiveLevel();
    return level ? level->GeneralSpeedBoostToMonster : 0;
}

Ref<Resources> VipWrapper::GetResourcesMiningBonus() const {
    const auto level = ActiveLevel();
    if (!level) return nullptr;
    return Resources::FromTUM(level->TitaniteProductionAcceleration, level->UraniumProductionAcceleration,
                              level->CreditsProductionAcceleration);
}

double VipWrapper::Bonus(double VipLevelInfo::* bonus) const {
    const auto level = ActiveLevel();
    return level ? level.Get()->*bonus : 0;
}

double VipWrapper::GetAttackBonus() const { return Bonus(&VipLevelInfo::AttackBonus); }
double VipWrapper::GetAttackBonusOnTowers() const { return Bonus(&VipLevelInfo::AttackBonusOnTowers); }
double VipWrapper::GetAttackBonusOnCities() const { return Bonus(&VipLevelInfo::AttackBonusOnCities); }
double VipWrapper::GetDefenceBonus() const { return Bonus(&VipLevelInfo::DefenceBonus); }
double VipWrapper::GetDefenceBonusOnSector() const { return Bonus(&VipLevelInfo::DefenceBonusOnSector); }
double VipWrapper::GetDefenceBonusOnDynamicMines() const { return Bonus(&VipLevelInfo::DefenceBonusOnDynamicMines); }
double VipWrapper::GetCapacityBonus() const { return Bonus(&VipLevelInfo::CapacityBonus); }
double VipWrapper::GetFreeBoostMinutesDelta() const { return Bonus(&VipLevelInfo::FreeBoostMinutesDelta); }

double VipWrapper::GetSpeedBonus(bool isDynamicMine) const {
    const double toMine = isDynamicMine ? Bonus(&VipLevelInfo::DynamicMineSpeedBonus) : 0;
    return toMine > 0 ? toMine : Bonus(&VipLevelInfo::SpeedBonus);
}

void VipWrapper::SetActiveState(const Ref<VipState>& state) {
    GameData().VipData->ActiveState = state;
    VipActiveStateChanged.Enqueue();
}

UserVipData& VipWrapper::Data() {
    auto& data = GameData().VipData;
    if (!data) data = New<UserVipData>();
    return *data;
}

bool VipWrapper::IsAllowed() const { return Owner().Experience().Level() >= Features()->Vip->RequiredUserLevel; }

void VipWrapper::UpdateAcceleration() {
    if (const auto& data = GameData().ConstructionData)
        data->UpdateAcceleration(*UserEditGuard::Current(), GameData().NormalizationTime);
}

Ref<VipUndoState> VipWrapper::AddPoints(int32_t points) {
    Data().VipPoints += points;
    return IsAllowed() ? ApplyPoints() : New<VipUndoState>();
}
void VipWrapper::UndoAddPoints(const VipUndoState& state, int32_t points) {
    Data().VipPoints -= points;
    if (IsAllowed()) UndoApplyPoints(state);
}

Ref<VipUndoState> VipWrapper::OnUserLevelUp() {
    if (!IsAllowed()) return nullptr;
    const int32_t oldLevel = Data().VipLevel;
    const auto undoState = ApplyPoints();
    // The player keeps the points if the level-up is undone, so UndoApplyPoints() wouldn't lower the VIP level.
    undoState->UndoSteps.Add([oldLevel](UserEditGuard& user) {
        auto& level = user.Vip().Data().VipLevel;
        level = std::min(level, oldLevel);
    });
    return undoState;
}

/// Raises the VIP level as far as the player's points allow. Returns how many levels the player has gained.
static int32_t RaiseLevel(UserVipData& data) {
    const int32_t oldLevel = data.VipLevel;
    const auto hasPointsForNextLevel = [&] {
        const auto nextLevel = LevelInfo(data.VipLevel + 1);
        return nextLevel && data.VipPoints >= nextLevel->PointsToGet;
    };
    while (hasPointsForNextLevel()) ++data.VipLevel;
    return data.VipLevel - oldLevel;
}

/// Raises the VIP level as far as the player's VIP points allow. For each new level, the player gets an item that
/// switches on the VIP bonuses for some time. If the bonuses aren't active now, the first of these items is used at
/// once. Returns the data that UndoApplyPoints() needs.
Ref<VipUndoState> VipWrapper::ApplyPoints() {
    auto& data = Data();
    const auto undoState = New<VipUndoState>();
    const int32_t gainedLevels = RaiseLevel(data);
    if (gainedLevels > 0) {
        int32_t remainingItems = gainedLevels;
        const auto activator = StaticBlackMarketData::Find(LevelActivatorId);
        if (!activator) {
            Log.WarnFormat("Can't find activator [Id: {0}]", LevelActivatorId);
            remainingItems = 0;
        } else if (!data.ActiveState) {
            Open(*activator);
            undoState->VipStateActivated = true;
            --remainingItems;
        }
        // Give the player the other items. ApplyItem() returns the step that takes the item back.
        for (; remainingItems > 0; --remainingItems)
            undoState->UndoSteps.Add(Owner().BlackMarket().ApplyItem(activator));
        // A higher level can allow more robberies, so compute again when the next one becomes available.
        Owner().Units().RefreshNextAvailableDateByVip(*undoState);
    }
    VipLevelChanged.Enqueue();
    return undoState;
}

/// Undoes ApplyPoints(), for example if the server has refused a command. If the player now has fewer VIP points,
/// lowers the VIP level until the points are enough for it. Takes back the items that the player got for the new
/// levels.
void VipWrapper::UndoApplyPoints(const VipUndoState& state) {
    auto& data = Data();
    const int32_t oldLevel = data.VipLevel;
    const auto hasTooFewPoints = [&] {
        const auto level = LevelInfo(data.VipLevel);
        return level && data.VipPoints < level->PointsToGet;
    };
    while (hasTooFewPoints()) --data.VipLevel;
    UndoAll(state.UndoSteps, *UserEditGuard::Current());
    if (state.VipStateActivated) {
        data.ActiveState = nullptr;
        UpdateAcceleration();
    }
    if (data.VipLevel < oldLevel) Owner().Units().UndoRefreshNextAvailableDateByVip(state);
    VipLevelChanged.Enqueue();
}

/// Switches on the bonuses of the VIP level. `activator` is the item that decides how long they last.
void VipWrapper::Open(const BlackMarketItem& activator) {
    const auto state = New<VipState>();
    state->StartTime = GameData().NormalizationTime;
    state->EndTime = state->StartTime.AddSeconds(activator.VipActivatorData->DurationSeconds);
    state->ActivatorId = activator.Id;
    SetActiveState(state);
    UpdateAcceleration();
}

Ref<VipUndoState> VipWrapper::ActivateOrProlongVipStateItem(const BlackMarketItem& activator) {
    if (const auto state = Data().ActiveState) {
        state->EndTime = state->EndTime.AddSeconds(activator.VipActivatorData->DurationSeconds);
        VipActiveStateChanged.Enqueue();
    } else {
        Open(activator);
    }
    const auto undoState = New<VipUndoState>();
    // The VIP bonuses can allow more robberies, so compute the time of the next possible robbery again.
    Owner().Units().RefreshNextAvailableDateByVip(*undoState);
    return undoState;
}

/// Undoes ActivateOrProlongVipStateItem(): shortens the time of the VIP bonuses by the duration of the item. If this
/// time is then over, ends the bonuses.
void VipWrapper::UndoActivateOrProlongVipStateItem(const VipUndoState& undoState, const BlackMarketItem& activator) {
    if (const auto state = Data().ActiveState) {
        state->EndTime = state->EndTime.AddSeconds(-activator.VipActivatorData->DurationSeconds);
        const DateTime now = std::max(GameData().NormalizationTime, AppModel::ServerTime().UtcNow());
        SetActiveState(state->EndTime <= now ? nullptr : state);
        UpdateAcceleration();
    }
    Owner().Units().UndoRefreshNextAvailableDateByVip(undoState);
}

}
