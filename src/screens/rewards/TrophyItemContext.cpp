#include "screens/rewards/TrophyItemContext.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/TroopsStates.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TrophyItemContext, SimpleContext,
    "Assets.Mobile.ViewModel.Base.Controls.TrophyItems.Core.TrophyItemContextBase",
    FIELD(TrophyTypeId), FIELD(Rareness), FIELD(IsPositiveValue), FIELD(Picture), FIELD(Name), FIELD(TopValue),
    FIELD(BottomValue), FIELD(ExtraValue), FIELD(Description), FIELD(AdditionalInformation), METHOD(OnClick))
VANTREL_TYPE(SelectableTrophyItemContext, SimpleContext,
    "Assets.Mobile.ViewModel.Base.Controls.TrophyItems.Items.Specials.SelectableTrophyItemContext",
    FIELD(InnerTrophyContext), FIELD(IsSelected), FIELD(IsSelectable), FIELD(ShowOrLabel), METHOD(OnClick))
VANTREL_TYPE(SelectableTrophyItemGroupContext, SimpleContext,
    "Assets.Mobile.ViewModel.Base.Controls.TrophyItems.Items.Specials.SelectableTrophyItemGroupContext",
    FIELD(SelectableTrophyGroups), FIELD(HasSelectedBonus))

/// Shows one part of a reward as an icon with texts.
void TrophyItemContext::Set(const Ref<const TrophyItemData>& data) {
    static const auto None = New<TrophyItemData>();
    const auto& trophy = data ? *data : *None;
    _data = data;
    TrophyTypeId.Set(static_cast<int32_t>(trophy.TrophyType));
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

/// Opens the description of the troops or the skin behind the icon.
void TrophyItemContext::OnClick() {
    if (!_data || !_data->IsInteractive) return;
    if (_data->TrophyType == TrophyTypes::Troops) {
        const auto source = _data->IsOnMarket ? UnitSource::BlackMarket : UnitSource::NonBuyingSource;
        return AppViewModel::Forms()->Open(
            FormType::UnitInfoForm,
            New<UnitInfoState>(StaticData::GetObjectType(_data->TypeId), source, TroopsOwnerType::Own));
    }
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

/// Shows rewards of which the player can choose one. A single reward needs no choice.
void SelectableTrophyItemGroupContext::Set(const Ref<SelectableTrophyItemsHolder>& holder) {
    const auto states = holder ? holder->States : List<Ref<SelectableTrophyData>>::New();
    _isSelectable = states.Count() > 1;
    const Action<int32_t> onSelect =
        _isSelectable ? Action<int32_t>(this, &SelectableTrophyItemGroupContext::OnBonusSelected) : nullptr;
    std::optional<int32_t> before;
    SelectableTrophyGroups->Fill<SelectableTrophyItemContext>(states, false, [&](auto& item, const auto& state) {
        item.Set(*state, before && *before != state->SelectableId, onSelect);
        before = state->SelectableId;
    });
    if (_selectedBonus) OnBonusSelected(*_selectedBonus);
}

/// Marks the chosen reward.
void SelectableTrophyItemGroupContext::OnBonusSelected(int32_t id) {
    _selectedBonus = id;
    bool any = false;
    for (int32_t i = 0; i < SelectableTrophyGroups->Count(); ++i) {
        const auto item = (*SelectableTrophyGroups)[i];
        item->SetSelection(item->Id() == id);
        any |= item->IsSelected.Value();
    }
    if (!any) _selectedBonus = {};  // the selected option belonged to the previous reward
    HasSelectedBonus.Set(any);
}

/// Returns the chosen rewards, or null if the player still has to choose one.
List<int32_t> SelectableTrophyItemGroupContext::GetSelectedBonuses(
    const ContextList<SelectableTrophyItemGroupContext>& groups) {
    auto chosen = List<int32_t>::New();
    for (int32_t i = 0; i < groups.Count(); ++i) {
        const auto group = groups[i];
        if (const auto id = group->SelectedBonus()) {
            chosen.Add(*id);
        } else if (group->IsSelectable()) {
            ShowMessage("forms-GlobalMission-bonusWasNotSelected");
            return nullptr;
        }
    }
    return chosen;
}
}
