/*
 * Builds the tree of the dragon's abilities from static data and keeps its cells up to date with
 * the player's progress. The tree context lays out the rows once, in `Initialize`. Each row passes
 * its elements on to the cells, and `Set` looks up the ability type that a cell's other methods
 * depend on. After that, cells and tree listen to changes of the dragon separately, so a refresh
 * of the tree doesn't rebuild the rows.
 */
#include "screens/dragon/DragonAbilitiesTreeContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/TreeElement.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(DragonAbilitiesTreeItemContext, TreeElementContext,
    FIELD(EffectTypeId), FIELD(IsVip), FIELD(IsLocked), FIELD(IsWizardTarget), METHOD(OnOpenCallback))
VANTREL_TYPE(DragonAbilitiesTreeRowContext, Context, FIELD(Elements))
VANTREL_TYPE(DragonAbilitiesTreeContext, RefreshableContext,
    FIELD(DragonPoints), FIELD(AbilitiesTreeRows), FIELD(ScrollIndex), FIELD(ScrollReset),
    FIELD(IsSecondTreeResearched), METHOD(OnUp))

/// Shows the ability of this cell. The cell can also be empty or contain only lines.
void DragonAbilitiesTreeItemContext::Set(const Ref<const TreeElement>& element) {
    DataElement = element;
    _type = element ? DragonWrapper::GetAbilityType(element->TypeId) : nullptr;
    // Without a type, the properties below keep their earlier values, so this flag is what marks
    // the cell as having no ability.
    IsDataExists.Set(_type != nullptr);
    // If a quest asks for this ability, the tutorial points at it.
    IsWizardTarget.Set(_type && QuestsUtils::Hints().ResearchTypeId == _type->Id);
    if (_type) {
        AbilityId.Set(_type->Id);
        EffectTypeId.Set(_type->EffectTypeId);
        IsVip.Set(_type->GroupId == AbilityGroupId::Vip);
        Name.Set(LocalizedText::TextOf(_type->Name));
    }
    // Must come after `_type` is assigned, because `Subscribe` and `Refresh` both read it.
    MarkAsDirtyAndResubscribe();
}

void DragonAbilitiesTreeItemContext::Subscribe(const UserReadGuard& user) {
    if (_type) Subscriber.Enable(user.Dragon().OnChanged);
}

/// Shows the level of the ability and whether the dragon can learn it. If the ability is being researched, also shows
/// the remaining time.
void DragonAbilitiesTreeItemContext::Refresh(const UserReadGuard& user) {
    // Comes before the check for an ability, so that cells with only lines are handled too.
    RefreshRoutes();
    if (!_type) return;
    const auto ability = user.Dragon().GetAbility(_type->Id);
    const int32_t level = ability ? ability->Level() : 0;
    IsInProgress.Set(ability && ability->IsInProgress());
    ShowTime.Set(IsInProgress);
    // `HasRequired` means that other abilities must be researched first.
    IsAvailable.Set(IsInProgress || (level == 0 && !user.Dragon().HasRequired(_type->Id)));
    IsDeveloped.Set(level > 0);
    // What remains is level 0, no research running and required abilities missing. For example, an
    // idle ability at level 2 isn't available, but it is developed, so it isn't locked.
    IsLocked.Set(!IsAvailable && !IsDeveloped);
    SetTextColor(level, _type->LevelsCount());
    Level.SetLocalizedValue("forms-techInfo-level", level, _type->LevelsCount());
    // Only a running research needs the regular updates of the remaining time. Below this line
    // `ability` can't be null, because `IsInProgress` is true only if there is one.
    if (!IsInProgress) return Subscriber.DisableOnNormalized();
    if (const auto remainingTime = ability->ConstructionInfo->LeftTime()) SetTime(*remainingTime);
    Subscriber.EnableOnNormalized(user);
}

void DragonAbilitiesTreeItemContext::OnOpenCallback() {
    // With this flag, the info screen returns to the previous screen once the level has risen.
    if (_type) AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(_type->Id, /*openPreviousAfterResearch=*/true));
}

/// Arranges the abilities in rows of three cells. Cells without an ability are null.
void DragonAbilitiesTreeContext::Initialize(const UserReadGuard&) {
    using Row = List<Ref<const TreeElement>>;
    constexpr int32_t Columns = 3;
    const auto data = StaticData::Current()->DragonAbilitiesData;
    auto rows = List<Row>::New();
    if (data && data->TreeData)
        for (const auto& element : data->TreeData) {
            // Coordinates start at 1. Elements outside the three columns or above the first row
            // are skipped, because they would give an invalid index.
            if (element->Y < 1 || element->X < 1 || element->X > Columns) continue;
            while (rows.Count() < element->Y) rows.Add(Row{nullptr, nullptr, nullptr});
            // For example, X = 2 and Y = 3 fill `rows[2][1]`, after the loop above has added any
            // missing rows up to the third.
            rows[element->Y - 1][element->X - 1] = element;
        }
    AbilitiesTreeRows->Set(rows);
}

void DragonAbilitiesTreeContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Dragon().OnChanged); }

void DragonAbilitiesTreeContext::Refresh(const UserReadGuard& user) {
    const auto& data = user.Dragon().Data();
    DragonPoints.Set(ToInt32(data.DragonPoints));
    IsSecondTreeResearched.Set(data.Abilities && data.Abilities.Any([](const Ref<Ability>& ability) {
        const auto type = ability->AbilityType();
        return type && type->TreeId == AbilityTreeId::Tree2;
    }));
}

void DragonAbilitiesTreeContext::OnUp() {
    // Set before the trigger, so that whatever reacts to the trigger already finds index 0.
    ScrollIndex.Set(0);
    ScrollReset.Set();
}

}
