/*
 * Lets the player turn troops in a tower into mutants in exchange for the tower's antigen.
 * `Refresh` fills the `Troops` list, decides whether mutation is possible, and then runs
 * `ShowRules` and `Restrict` over the rows. That order matters, because both need the rows and
 * `Restrict` also reads `MutationAvailability`. `OnClickMutate` sends the selection as a command,
 * and `OnMutated` clears it and asks for another refresh.
 */
#include "screens/towers/EmitterConversionTabContext.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(EmitterConversionTabContext, RefreshableContext, nullptr,
    FIELD(Troops), FIELD(AvailableGroups), FIELD(Antigen), FIELD(TotalAntigen), FIELD(MutationAvailability),
    FIELD(Message), METHOD(OnClickMutate))

void EmitterConversionTabContext::Set(const UserRef<Location>& tower) {
    _tower = tower;
    // The subscriptions cover all of the player's locations and troops, not this tower alone, so a
    // new tower needs a refresh but no new subscriptions.
    MarkAsDirty();
}

void EmitterConversionTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Alliance().OnChanged);
}

/// Lists the troops in the tower that can be mutated with antigen.
void EmitterConversionTabContext::Refresh(const UserReadGuard& user) {
    const auto& tower = _tower.Get(user);
    if (!tower || !tower->GameData->TowerData) return;
    // Start from an empty dictionary on each refresh, so that types that have left the tower
    // disappear. `Restrict` later uses these counts as the upper limit of each row.
    _available = Dictionary<int32_t, int64_t>::New();
    for (const auto& [type, count] : TroopsItemHelper::GetTroopsInEmitter(user, tower->Id))
        _available.Set(type->Id, count.TotalCount.value_or(0));
    Troops->Set(user, _available,
                {.UsageType = TroopsUsageType::Selectable,
                 .TroopsLocationType = TroopsLocationType::EmitterConversion,
                 .OnChangeCountAction = {this, &EmitterConversionTabContext::OnSelected}});

    const auto& data = *tower->GameData->TowerData;
    const bool isPermitted =
        user.Alliance().HasAlliance() && user.Alliance().Permissions().HasPermission(AlliancePermissionType::Antigen);
    AvailableGroups.Set(GetAvailableGroups(data.Level));
    // The first reason that applies wins. Without the permission, for example, the player sees
    // only that message, even at a tower of level 1 with no antigen.
    Message.SetLocalizedValue(!isPermitted       ? "forms-emitter-convertionTab-nopermitionForTroopsConvertion"
                              : data.Level == 1  ? "forms-emitter-convertionTab-firstLevel"
                              : data.Antigen < 1 ? "forms-emitter-convertionTab-noBloodOfChaos"
                                                 : "");
    // This repeats the conditions of the messages above and also requires troops in the tower.
    // Keep both in step when a condition changes.
    MutationAvailability.Set(isPermitted && data.Antigen >= 1 && data.Level > 1 && _available.Count() > 0);
    ShowRules(user);
    Restrict(user);
}

static int32_t RequiredLevelOf(const SceneObjectType& type) {
    return StaticData::Current()->TowerData->MutationRequiredLevel.GetValueOrDefault(
        static_cast<int32_t>(type.TroopsInfo->GroupId));
}

// Returns the cost as a positive number whatever its sign in the model, so that callers can add
// costs up and compare them with the stored antigen.
static double AntigenFor(const UserReadGuard& user, int32_t typeId, int64_t count) {
    return std::abs(user.Troops().TroopsToAntigenWithBonuses(typeId, count));
}

/// Shows for each troop type the antigen that it takes, and the tower level that it needs.
void EmitterConversionTabContext::ShowRules(const UserReadGuard& user) {
    const int32_t level = _tower.Get(user)->GameData->TowerData->Level;
    int32_t told = 0;
    for (const auto& line : Troops->Items()) {
        const auto type = StaticData::GetObjectType(line->TypeId());
        const int32_t required = RequiredLevelOf(*type);
        // Show the required level once per group and not on each row. A row counts as the start of
        // a group if it has a group title or if its required level differs from that of the row
        // before.
        const bool isNew = line->GroupTitleText.Value() != "" || required != told;
        told = required;
        if (required > level && isNew)
            line->RequiredLevel.SetLocalizedValue("forms-emitter-convertionTab-requiredEmitterLevel", required);
        else
            line->RequiredLevel.Set("");
        // The cost at level 1 of the type serves as the price without bonuses. If the player's own
        // price is lower, the text shows the saving too: a usual price of 10 and an own price of 8
        // give "8 (10 - 2)".
        const auto first = type->TroopsInfo->GetLevelInfo(1);
        const int32_t usual = first ? std::abs(ToInt32(first->Antigen)) : 0,
                      own = ToInt32(AntigenFor(user, type->Id, 1));
        if (usual == 0)
            line->SingleTroopAntigen.Set("");
        else if (usual <= own)
            line->SingleTroopAntigen.Set(vantrel::ToString(own));
        else
            line->SingleTroopAntigen.SetFormat("{0} ({1} - {2})", own, usual, usual - own);
    }
}

/// Names the groups of troops that a tower of this level can mutate.
String EmitterConversionTabContext::GetAvailableGroups(int32_t level) {
    // A tower of level 1 can't mutate anything, which matches the check in `Refresh`.
    if (level == 1) return "";
    auto titles = List<String>::New();
    for (const auto& [group, required] : StaticData::Current()->TowerData->MutationRequiredLevel) {
        // Two groups can have the same title, so add it only once.
        const auto title =
            Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(static_cast<TroopsGroupId>(group)));
        if (required <= level && !titles.Contains(title)) titles.Add(title);
    }
    return Localized("forms-emitter-convertionTab-emitterConvertionCapability", level, String::Join(", ", titles));
}

/// Limits the selection to what the tower's antigen is enough for.
void EmitterConversionTabContext::Restrict(const UserReadGuard& user) {
    // The first pass cuts selections in row order, so earlier rows keep their troops and later
    // ones lose theirs first. The second pass has to wait for the final sum, because the limit of
    // each row depends on what all rows use together.
    const double stored = _tower.Get(user)->GameData->TowerData->Antigen;
    double chosen = 0;
    for (const auto& line : Troops->Items()) {
        // The amount of antigen may have decreased since the player has selected the troops.
        const int64_t count = line->SelectedQuantity();
        int64_t kept = count;
        double antigen = AntigenFor(user, line->TypeId(), kept);
        // Round down, because prices are rounded up.
        const double left = std::max(RoundDown(stored - chosen), 0.0);
        // `left` is at least 0, so `antigen` is positive in this branch and the division is valid.
        // With 40 antigen left and 20 selected units that cost 80, `kept` is 40 / 80 * 20 = 10. If
        // nothing is left, it is 0.
        if (antigen > left) {
            kept = ToInt64(left / antigen * static_cast<double>(count));
            // Ask for the cost again instead of using `left`, because a whole number of units may
            // cost less than what was left.
            antigen = AntigenFor(user, line->TypeId(), kept);
        }
        if (kept < count) line->Select(user, kept);
        chosen += antigen;
    }
    Antigen.Set(ToInt32(chosen));
    TotalAntigen.Set(ToInt32(stored));
    const int32_t level = _tower.Get(user)->GameData->TowerData->Level;
    for (const auto& line : Troops->Items()) {
        if (!MutationAvailability || RequiredLevelOf(*StaticData::GetObjectType(line->TypeId())) > level) {
            line->Restrict(0);
            continue;
        }
        const double each = AntigenFor(user, line->TypeId(), 1);
        // With 100 stored, 60 chosen and a price of 2 per unit, 20 more units are affordable. A
        // row with 5 selected units could go up to 25, but if the tower has only 12 of them, the
        // limit is 12. A type that costs nothing is limited only by its count.
        const int64_t more = each > 0 ? ToInt64(std::max(stored - chosen, 0.0) / each) : _available[line->TypeId()];
        line->Restrict(std::min(line->SelectedQuantity() + more, _available[line->TypeId()]));
    }
}

void EmitterConversionTabContext::OnClickMutate() {
    // The tab may have become unavailable since it was drawn, so check this again before sending
    // anything.
    if (!MutationAvailability) return;
    const auto chosen = Troops->GetAllSelectedTroops();
    if (chosen.Count() == 0) return ShowMessage("forms-emitter-convertionTab-noTroopsWereSelected");
    const int64_t towerId = _tower.Get(AppModel::ReadUserOrUseCurrent())->Id;
    Do(New<MutateTroopsCmd>(towerId, New<vantrel::Troops>(chosen)), {this, &EmitterConversionTabContext::OnMutated});
}

void EmitterConversionTabContext::OnMutated() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    // The selected troops have been used up, so clear the selection before the refresh reads the
    // new counts.
    for (const auto& line : Troops->Items()) line->Select(user, 0);
    MarkAsDirty();
}

}
