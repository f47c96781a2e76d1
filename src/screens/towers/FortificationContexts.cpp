/*
 * Shows the fortifications of a tower as rows, and the screen of a single fortification with its
 * bonuses and unmet requirements. Clicking a row opens that screen, and clicking a requirement
 * opens the fortification or the tower that has to be upgraded. The levels come from `TowerStage`,
 * and the conditions for the next level come from the static tower data. `GetName` and
 * `GetProtected` supply the texts for both the rows and the screen, so the two agree.
 */
#include "screens/towers/FortificationContexts.h"

#include "base/Register.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/towers/TowerStage.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(FortificationsItemContext, Context,
    FIELD(TypeId), FIELD(Name), FIELD(Level), FIELD(DefBonus), FIELD(Protected), FIELD(CurrentSendings),
    FIELD(MaxSendings), FIELD(IsMaxLevel), FIELD(UpgradeProgressTime), METHOD(OnClick))
VANTREL_TYPE(FortificationRequirementItemContext, Context, FIELD(Text), METHOD(OnOpenRequired))
VANTREL_TYPE(FortificationInfoContext, FormContextBase,
    FIELD(TypeId), FIELD(CurrentDefBonus), FIELD(NextDefBonus), FIELD(Protected), FIELD(Upgrade), FIELD(Requirements))

/// Shows a fortification of the tower. Each fortification protects one kind of troops. Members pay for its next level
/// in equal parts, which are called sendings.
void FortificationsItemContext::Set(const UserReadGuard& user, const State& state) {
    // `OnClick` needs the tower and the type later, so keep the whole state.
    _state = state;
    const auto type = state.FortificationTypeId;
    const auto& tower = *state.LocationRef.Get(user);
    // Level, paid parts and the last-level flag all come from this one stage, so they fit together
    // within a refresh.
    const auto stage = TowerStage::Of(tower, type);
    TypeId.Set(type);
    Name.Set(FortificationInfoContext::GetName(type));
    Protected.Set(FortificationInfoContext::GetProtected(type));
    Level.Set(stage.Level);
    DefBonus.Set(TowerStage::GetDefenceBonus(type, stage.Level));
    CurrentSendings.Set(stage.GivenParts);
    MaxSendings.Set(stage.Parts);
    IsMaxLevel.Set(stage.IsLast());
    const auto& locations = user.Locations();
    // `GetFortification` is dereferenced only while an upgrade is running, because the conditional
    // operator evaluates just the chosen branch. Don't move that call out in front of the check.
    UpgradeProgressTime.Set(locations.IsFortificationInProgress(tower, type)
                                ? FormatHelper::GetDateTimeString(locations.GetFortificationUpgradeLeftTime(
                                                                      *locations.GetFortification(tower, type)),
                                                                  DateFormatModes::Full)
                                : String(""));
}

static void OpenFortification(const UserRef<Location>& tower, TowerFortificationTypeId type) {
    AppViewModel::Forms()->Open(New<FortificationInfoState>(tower, type));
}

void FortificationsItemContext::OnClick() { OpenFortification(_state.LocationRef, _state.FortificationTypeId); }

void FortificationRequirementItemContext::Set(const State& state) {
    _state = state;
    const auto& type = state.FortificationType;
    // A state without a fortification type stands for the tower itself. `OnOpenRequired` makes the
    // same distinction, so the text and the screen that opens match.
    Text.Set(type ? Localized("forms-fortificationInfo-requiredFortification", FortificationInfoContext::GetName(*type),
                              state.RequiredLevel)
                  : Localized("forms-fortificationInfo-requiredEmitter", state.RequiredLevel));
}

void FortificationRequirementItemContext::OnOpenRequired() {
    // `OpenFortification` returns nothing, so this `return` only ends the method before the
    // tower's screen would be opened as well.
    if (_state.FortificationType) return OpenFortification(_state.LocationRef, *_state.FortificationType);
    AppViewModel::Forms()->Open(New<TowerInfoState>(_state.LocationRef));
}

String FortificationInfoContext::GetName(TowerFortificationTypeId type) {
    const auto name = [](const char* key) { return Localized(key); };
    switch (type) {
    case TowerFortificationTypeId::Infantry: return name("forms-fortificationInfo-infantry");
    case TowerFortificationTypeId::Artillery: return name("forms-fortificationInfo-artillery");
    case TowerFortificationTypeId::Armoured: return name("forms-fortificationInfo-armoured");
    case TowerFortificationTypeId::Aerospace: return name("forms-fortificationInfo-aerospace");
    }
    // A value outside the four known types gets an empty name instead of an error.
    return "";
}

// Translates between two separate enums. They are matched by name here and not by a cast, so their
// numeric values don't have to agree. Infantry also serves as the default.
static TroopsGroupId GroupOf(TowerFortificationTypeId type) {
    switch (type) {
    case TowerFortificationTypeId::Artillery: return TroopsGroupId::Artillery;
    case TowerFortificationTypeId::Armoured: return TroopsGroupId::Armoured;
    case TowerFortificationTypeId::Aerospace: return TroopsGroupId::Aerospace;
    default: return TroopsGroupId::Infantry;
    }
}

String FortificationInfoContext::GetProtected(TowerFortificationTypeId type) {
    return Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(GroupOf(type)));
}

void FortificationInfoContext::Initialize(const UserReadGuard&) {
    // `Refresh` doesn't touch `Upgrade`, so the child gets its tower and type here, once the state
    // is known.
    if (CurrentState) Upgrade->Set(CurrentState->LocationRef, CurrentState->FortificationTypeId);
}

void FortificationInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
}

/// Shows the bonus of the fortification at its current and next level, and the missing requirements for the next level.
void FortificationInfoContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState || CurrentState->LocationRef.IsNull()) return;
    const auto type = CurrentState->FortificationTypeId;
    const auto& location = CurrentState->LocationRef.Get(user);
    // The tower can be gone in two ways: the reference no longer yields a location, or the
    // location isn't among the known ones any more. Leave the screen in both cases, before
    // `location` is dereferenced below.
    const bool hasLostTower = !location || !user.Locations()[location->Id];
    if (hasLostTower) return AppViewModel::Forms()->OpenPrevious();
    const auto& tower = *location;
    const int32_t level = TowerStage::Of(tower, type).Level;
    TitleText.Set(GetName(type));
    TypeId.Set(type);
    Protected.Set(GetProtected(type));
    CurrentDefBonus.Set(TowerStage::GetDefenceBonus(type, level));
    NextDefBonus.Set(TowerStage::GetDefenceBonus(type, level + 1));

    // Only unmet requirements are collected. If the next level needs a tower of level 5 and this
    // one has level 3, a row for level 5 is added, while a tower of level 5 or higher adds none.
    auto missing = List<FortificationRequirementItemContext::State>::New();
    // There is no entry after the last level. The list then stays empty.
    if (const auto next =
            StaticData::Current()->TowerData->GetFortificationLevelInfo(static_cast<int32_t>(type), level + 1)) {
        if (tower.GameData->TowerData->Level < next->RequiredTowerLevel)
            missing.Add({CurrentState->LocationRef, std::nullopt, next->RequiredTowerLevel});
        // A level may have no table of required fortifications, so check for null before the loop.
        if (next->RequiredLevelFortifications)
            for (const auto& [other, required] : next->RequiredLevelFortifications) {
                const auto otherType = static_cast<TowerFortificationTypeId>(other);
                // The comparison is strict, so a fortification that has exactly the required level
                // counts as sufficient. If level 4 is required, level 3 adds a row and level 4
                // doesn't.
                if (TowerStage::Of(tower, otherType).Level < required)
                    missing.Add({CurrentState->LocationRef, otherType, required});
            }
    }
    // Set the list even if it's empty, so that rows of requirements that have been met since the
    // last refresh disappear.
    Requirements->Set(missing);
}

}
