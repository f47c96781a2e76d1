/*
 * Fills the view models that show rewards as icons and lets the player choose between alternative
 * rewards. `SelectableTrophyItemGroupContext::Set` builds one option context for each icon and
 * gives all of them the same callback. A tap on an option then goes through that callback to
 * `OnBonusSelected`, which updates the marks of the whole group. Without a callback, the tap goes
 * to the inner icon, which can open a screen. `GetSelectedBonuses` finally collects the choices of
 * all groups.
 */
#include "screens/rewards/TrophyItemContext.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/TroopsStates.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TrophyItemContext, Context,
    FIELD(TrophyTypeId), FIELD(Rareness), FIELD(IsPositiveValue), FIELD(Picture), FIELD(Name), FIELD(TopValue),
    FIELD(BottomValue), FIELD(ExtraValue), FIELD(Description), FIELD(AdditionalInformation), METHOD(OnClick))
VANTREL_TYPE(SelectableTrophyItemContext, Context,
    FIELD(InnerTrophyContext), FIELD(IsSelected), FIELD(IsSelectable), FIELD(ShowOrLabel), METHOD(OnClick))
VANTREL_TYPE(SelectableTrophyItemGroupContext, Context, FIELD(SelectableTrophyGroups), FIELD(HasSelectedBonus))

void TrophyItemContext::Set(const Ref<const TrophyItemData>& data) {
    // The empty trophy replaces null data, so each property below is reset and a reused icon
    // doesn't keep its old content.
    static const auto Empty = New<TrophyItemData>();
    const auto& trophy = data ? *data : *Empty;
    // This stays null for null data, so that `OnClick` ignores the tap.
    _data = data;
    TrophyTypeId.Set(trophy.TrophyType);
    Rareness.Set(trophy.Rareness);
    IsPositiveValue.Set(trophy.IsPositiveValue);
    Picture.Set(trophy.Picture);
    Name.Set(trophy.Name);
    TopValue.Set(trophy.TopValue);
    BottomValue.Set(trophy.BottomValue);
    ExtraValue.Set(trophy.ExtraValue);
    Description.Set(trophy.Description);
    AdditionalInformation.Set(trophy.AdditionalInformation);
}

void TrophyItemContext::OnClick() {
    if (!_data || !_data->IsInteractive) return;
    if (_data->TrophyType == TrophyTypes::Troops) {
        const auto source = _data->IsOnMarket ? UnitSource::BlackMarket : UnitSource::NonBuyingSource;
        return AppViewModel::Forms()->Open(
            New<UnitInfoState>(StaticData::GetObjectType(_data->TypeId), source, TroopsOwnerType::Own));
    }
    // This depends on the skin and not on `TrophyType`, so an icon of another type that carries a
    // skin opens the form too.
    if (_data->Skin) TemporarySectorSkinHelper::OpenTemporarySkinInfoForm(_data->Skin);
}

void SelectableTrophyItemContext::Set(const SelectableTrophyData& data, bool isAlternative, Action<int32_t> onSelect) {
    InnerTrophyContext->Set(data.InnerTrophyData);
    _id = data.SelectableId;
    _onSelect = std::move(onSelect);
    IsSelectable.Set(static_cast<bool>(_onSelect));
    ShowOrLabel.Set(_onSelect && isAlternative);
}

void SelectableTrophyItemContext::OnClick() { _onSelect ? _onSelect(_id) : InnerTrophyContext->OnClick(); }

/// Shows a group of rewards. If there are several rewards, the player selects one of them. All icons with the same id
/// belong to the same reward.
void SelectableTrophyItemGroupContext::Set(const Ref<SelectableTrophyItemsHolder>& holder) {
    const auto options = holder ? holder->States : List<Ref<SelectableTrophyData>>::New();
    _isSelectable = options.Count() > 1;
    const Action<int32_t> onSelect =
        _isSelectable ? Action<int32_t>(this, &SelectableTrophyItemGroupContext::OnBonusSelected) : nullptr;
    // Only neighbours are compared, so the icons of one reward must follow each other. With the
    // ids 7, 7 and 9, only the third icon gets the word "or".
    std::optional<int32_t> previousId;
    SelectableTrophyGroups->Fill<SelectableTrophyItemContext>(options, [&](auto& item, const auto& option) {
        // Show the word "or" before the first icon of each further reward.
        const bool isAlternative = previousId && *previousId != option->SelectableId;
        item.Set(*option, isAlternative, onSelect);
        previousId = option->SelectableId;
    });
    // This must come after `Fill`, because `SetSelection` depends on the new `IsSelectable`
    // values. If the group has just one icon left, nothing can be marked and the old selection is
    // dropped.
    if (_selectedBonus) OnBonusSelected(*_selectedBonus);  // keeps the player's selection after a refresh
}

/// Marks all icons of the selected reward. If the group doesn't contain this reward any more after a refresh, nothing
/// is selected.
void SelectableTrophyItemGroupContext::OnBonusSelected(int32_t id) {
    bool isFound = false;
    for (int32_t i = 0; i < SelectableTrophyGroups->Count(); ++i) {
        const auto item = (*SelectableTrophyGroups)[i];
        // Icons with other ids are unmarked in the same pass, so at most one reward is selected.
        item->SetSelection(item->Id() == id);
        if (item->IsSelected) isFound = true;
    }
    _selectedBonus = isFound ? std::optional(id) : std::nullopt;
    HasSelectedBonus.Set(isFound);
}

List<int32_t> SelectableTrophyItemGroupContext::GetSelectedBonuses(
    const ContextList<SelectableTrophyItemGroupContext>& groups) {
    // Groups without a choice add nothing, so the list can be shorter than `groups`. An empty list
    // means that no choice was needed, while null means that one is still open.
    auto selected = List<int32_t>::New();
    for (int32_t i = 0; i < groups.Count(); ++i) {
        const auto group = groups[i];
        if (const auto id = group->SelectedBonus()) {
            selected.Add(*id);
        } else if (group->IsSelectable()) {
            ShowMessage("forms-GlobalMission-bonusWasNotSelected");
            return nullptr;
        }
    }
    return selected;
}
}
