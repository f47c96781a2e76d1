#include "screens/towers/TowerConversionTabContext.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(TowerConversionTabContext, RefreshableContext,
    FIELD(Troops), FIELD(AvailableGroups), FIELD(Antigen), FIELD(TotalAntigen), FIELD(MutationAvailability),
    FIELD(Message), METHOD(OnClickMutate))

void TowerConversionTabContext::Set(const UserRef<Location>& tower) {
    _tower = tower;
    MarkAsDirty();
}

void TowerConversionTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
}

/// Towers collect antigen, with which players can turn their troops in the tower into mutants. Lists these troops. If
/// the player can't create mutants now, shows the reason. The code calls the mutation a conversion.
void TowerConversionTabContext::Refresh(const UserReadGuard& user) {
    const auto& tower = _tower.Get(user);
    if (!tower || !tower->GameData->TowerData) return;
    _available = Dictionary<int32_t, int64_t>::New();
    for (const auto& [type, count] : TroopsItemHelper::GetTroopsInTower(user, tower->Id))
        _available.Set(type->Id, count.TotalCount.value_or(0));
    Troops->Set(user, _available,
                {.UsageType = TroopsUsageType::Selectable,
                 .TroopsLocationType = TroopsLocationType::TowerConversion,
                 .OnChangeCountAction = {this, &TowerConversionTabContext::OnSelected}});

    const auto& data = *tower->GameData->TowerData;
    const bool isPermitted =
        user.Alliance().HasAlliance() && user.Alliance().Permissions().HasPermission(AlliancePermissionType::Antigen);
    AvailableGroups.Set(GetAvailableGroups(data.Level));
    if (!isPermitted)
        Message.SetLocalizedValue("forms-emitter-convertionTab-nopermitionForTroopsConvertion");
    else if (data.Level == 1)  // towers can mutate troops only from level 2 on
        Message.SetLocalizedValue("forms-emitter-convertionTab-firstLevel");
    else
        Message.SetLocalizedValue(data.Antigen < 1 ? "forms-emitter-convertionTab-noBloodOfChaos" : "");
    MutationAvailability.Set(isPermitted && data.Antigen >= 1 && data.Level > 1 && _available.Count() > 0);
    ShowRequirements(user);
    LimitSelection(user);
}

static int32_t RequiredLevelOf(const SceneObjectType& type) {
    return StaticData::Current()->TowerData->MutationRequiredLevel.GetValueOrDefault(
        static_cast<int32_t>(type.TroopsInfo->GroupId));
}

static double AntigenFor(const UserReadGuard& user, int32_t typeId, int64_t count) {
    return std::abs(user.Troops().TroopsToAntigenWithBonuses(typeId, count));
}

/// Shows for each troop type how much antigen the mutation of one unit needs. If the tower's level is too low for a
/// group of troops, also shows the required level above the first row of this group.
void TowerConversionTabContext::ShowRequirements(const UserReadGuard& user) {
    const int32_t level = _tower.Get(user)->GameData->TowerData->Level;
    int32_t previousRequiredLevel = 0;
    for (const auto& line : Troops->Items()) {
        const auto type = StaticData::GetObjectType(line->TypeId());
        const int32_t requiredLevel = RequiredLevelOf(*type);
        // The first row of a group has a title, for example "Infantry". But there are two groups of infantry, and the
        // list shows their title only once. So the second group begins at the row where the required level changes.
        const bool isFirstOfGroup = line->GroupTitleText.Value() != "" || requiredLevel != previousRequiredLevel;
        previousRequiredLevel = requiredLevel;
        if (requiredLevel > level && isFirstOfGroup)
            line->RequiredLevel.SetLocalizedValue("forms-emitter-convertionTab-requiredEmitterLevel", requiredLevel);
        else
            line->RequiredLevel.Set("");
        // If the player has a discount, show how the price in antigen is calculated: "8 (10 - 2)".
        // The game's data contains a negative amount, because the mutation uses it up. So take the absolute value.
        const auto levelInfo = type->TroopsInfo->Stats();
        const int32_t fullAmount = levelInfo ? std::abs(ToInt32(levelInfo->Antigen)) : 0,
                      amount = ToInt32(AntigenFor(user, type->Id, 1));
        if (fullAmount == 0)
            line->SingleTroopAntigen.Set("");
        else if (fullAmount <= amount)
            line->SingleTroopAntigen.Set(vantrel::ToString(amount));
        else
            line->SingleTroopAntigen.SetFormat("{0} ({1} - {2})", amount, fullAmount, fullAmount - amount);
    }
}

/// Returns a text with the groups of troops that a tower of this level can turn into mutants. Returns "" for level 1,
/// because such a tower can't create mutants yet.
String TowerConversionTabContext::GetAvailableGroups(int32_t level) {
    if (level == 1) return "";
    auto titles = List<String>::New();
    for (const auto& [group, required] : StaticData::Current()->TowerData->MutationRequiredLevel) {
        // Two groups can have the same title, for example "Infantry". Add each title only once.
        const auto title =
            Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(static_cast<TroopsGroupId>(group)));
        if (required <= level && !titles.Contains(title)) titles.Add(title);
    }
    return Localized("forms-emitter-convertionTab-emitterConvertionCapability", level, String::Join(", ", titles));
}

/// Reduces the selected troops until the tower has enough antigen for all of them. Then limits each row to the number
/// of troops that the player can still select.
void TowerConversionTabContext::LimitSelection(const UserReadGuard& user) {
    const double storedAntigen = _tower.Get(user)->GameData->TowerData->Antigen;
    const double usedAntigen = ReduceSelection(user, storedAntigen);
    Antigen.Set(ToInt32(usedAntigen));
    TotalAntigen.Set(ToInt32(storedAntigen));
    LimitRows(user, storedAntigen - usedAntigen);
}

/// Reduces the selected troops until the tower has enough antigen for all of them. Returns the antigen that the
/// mutation of the remaining selection needs.
double TowerConversionTabContext::ReduceSelection(const UserReadGuard& user, double storedAntigen) {
    double usedAntigen = 0;
    for (const auto& line : Troops->Items()) {
        // The tower's antigen may have decreased since the player selected the troops. So check whether it is still
        // enough for all of them.
        const int64_t selectedCount = line->SelectedQuantity();
        int64_t possibleCount = selectedCount;
        double antigen = AntigenFor(user, line->TypeId(), possibleCount);
        // The amount that a mutation needs is a whole number, so a fraction of the stored antigen can't be used.
        const double remainingAntigen = std::max(RoundDown(storedAntigen - usedAntigen), 0.0);
        if (antigen > remainingAntigen) {
            possibleCount = ToInt64(remainingAntigen / antigen * static_cast<double>(selectedCount));
            antigen = AntigenFor(user, line->TypeId(), possibleCount);
        }
        if (possibleCount < selectedCount) line->Select(user, possibleCount);
        usedAntigen += antigen;
    }
    return usedAntigen;
}

/// Limits each row to the selected troops and those that the player can still add with the remaining antigen. Allows no
/// troops in rows for which the tower's level is too low, and in all rows if the player can't mutate troops now.
void TowerConversionTabContext::LimitRows(const UserReadGuard& user, double remainingAntigen) {
    const int32_t level = _tower.Get(user)->GameData->TowerData->Level;
    for (const auto& line : Troops->Items()) {
        if (!MutationAvailability || RequiredLevelOf(*StaticData::GetObjectType(line->TypeId())) > level) {
            line->Restrict(0);
            continue;
        }
        const double antigenPerUnit = AntigenFor(user, line->TypeId(), 1);
        const int64_t additionalCount = antigenPerUnit > 0
                                            ? ToInt64(std::max(remainingAntigen, 0.0) / antigenPerUnit)
                                            : _available[line->TypeId()];
        line->Restrict(std::min(line->SelectedQuantity() + additionalCount, _available[line->TypeId()]));
    }
}

void TowerConversionTabContext::OnClickMutate() {
    if (!MutationAvailability) return;
    const auto chosen = Troops->GetAllSelectedTroops();
    if (chosen.Count() == 0) return ShowMessage("forms-emitter-convertionTab-noTroopsWereSelected");
    const int64_t towerId = _tower.Get(AppModel::ReadUser())->Id;
    Do(New<MutateTroopsCmd>(towerId, New<vantrel::Troops>(chosen)), {this, &TowerConversionTabContext::OnMutated});
}

void TowerConversionTabContext::OnMutated() {
    const auto user = AppModel::ReadUser();
    for (const auto& line : Troops->Items()) line->Select(user, 0);
    MarkAsDirty();
}

}
