#pragma once

#include <optional>

#include "screens/rewards/TrophyItemData.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SelectableTrophyData;
class SelectableTrophyItemsHolder;

/// Shows one icon of a reward, with `Rewards/Trophy`. See `TrophyDataFactory`.
class TrophyItemContext : public SimpleContext {
    VANTREL_OBJECT(TrophyItemContext)
    IntProperty TrophyTypeId;
    IntProperty Rareness;
    BoolProperty IsPositiveValue;
    StringProperty Picture, Name, TopValue, BottomValue, ExtraValue, Description;
    /// What may be in a chest, and how likely.
    StringProperty AdditionalInformation;

    /// Absent for no reward.
    void Set(const Ref<const TrophyItemData>& data);
    /// Absent for no reward.
    const Ref<const TrophyItemData>& Data() const noexcept { return _data; }
    /// Troops and looks of the base have screens of their own. Of everything else a tooltip tells more.
    void OnClick();

private:
    Ref<const TrophyItemData> _data;
};

/// One reward of several that the player may choose from.
class SelectableTrophyItemContext : public SimpleContext {
    VANTREL_OBJECT(SelectableTrophyItemContext)
    Child<TrophyItemContext> InnerTrophyContext;
    BoolProperty IsSelected;
    BoolProperty IsSelectable;
    BoolProperty ShowOrLabel;

    /// `onSelect` is absent when there is nothing to choose. An alternative is another prize than the one before.
    void Set(const SelectableTrophyData& data, bool isAlternative, Action<int32_t> onSelect);
    void SetSelection(bool state) { IsSelected.Set(state && IsSelectable.Value()); }
    int32_t Id() const noexcept { return _id; }
    void OnClick();

private:
    int32_t _id = 0;
    Action<int32_t> _onSelect;
};

/// Rewards of which the player gets one. A single one is just shown.
class SelectableTrophyItemGroupContext : public SimpleContext {
    VANTREL_OBJECT(SelectableTrophyItemGroupContext)
    Child<ContextList<SelectableTrophyItemContext>> SelectableTrophyGroups;
    BoolProperty HasSelectedBonus;

    void Set(const Ref<SelectableTrophyItemsHolder>& holder);
    /// Whether there is a choice.
    bool IsSelectable() const noexcept { return _isSelectable; }
    /// The `BonusesId` of the prize that the player chose.
    std::optional<int32_t> SelectedBonus() const noexcept { return _selectedBonus; }
    /// Of all groups; absent as long as something is still to be chosen, which the player is told.
    static List<int32_t> GetSelectedBonuses(const ContextList<SelectableTrophyItemGroupContext>& groups);

private:
    void OnBonusSelected(int32_t id);

    bool _isSelectable = false;
    std::optional<int32_t> _selectedBonus;
};

}
