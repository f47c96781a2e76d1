#pragma once

#include <optional>

#include "screens/rewards/TrophyItemData.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SelectableTrophyData;
class SelectableTrophyItemsHolder;

/// An icon for a part of a reward, shown by the template `Rewards/Trophy`. `TrophyDataFactory` creates the data.
class TrophyItemContext : public Context {
    VANTREL_OBJECT(TrophyItemContext)
    IntProperty TrophyTypeId;
    IntProperty Rareness;
    BoolProperty IsPositiveValue;
    StringProperty Picture, Name, TopValue, BottomValue, ExtraValue, Description;
    /// The possible content of a chest with its probabilities.
    StringProperty AdditionalInformation;

    /// Shows one part of a reward. Shows nothing if `data` is null.
    void Set(const Ref<const TrophyItemData>& data);
    /// Returns the reward that the icon shows, or null if there is none.
    const Ref<const TrophyItemData>& Data() const noexcept { return _data; }
    /// Opens the screen of a troop type or a skin. Other icons show a tooltip instead.
    void OnClick();

private:
    Ref<const TrophyItemData> _data;
};

/// An option in a group of rewards.
class SelectableTrophyItemContext : public Context {
    VANTREL_OBJECT(SelectableTrophyItemContext)
    Child<TrophyItemContext> InnerTrophyContext;
    BoolProperty IsSelected;
    BoolProperty IsSelectable;
    BoolProperty ShowOrLabel;

    /// Shows an option. `onSelect` is null if there is only one option. `isAlternative` is true if the previous icon
    /// belongs to another option. The word "or" is then shown between them.
    void Set(const SelectableTrophyData& data, bool isAlternative, Action<int32_t> onSelect);
    void SetSelection(bool state) { IsSelected.Set(state && IsSelectable.Value()); }
    int32_t Id() const noexcept { return _id; }
    void OnClick();

private:
    int32_t _id = 0;
    Action<int32_t> _onSelect;
};

/// A group of options of which the player gets one. If there is only one option, the player always gets it.
class SelectableTrophyItemGroupContext : public Context {
    VANTREL_OBJECT(SelectableTrophyItemGroupContext)
    Child<ContextList<SelectableTrophyItemContext>> SelectableTrophyGroups;
    BoolProperty HasSelectedBonus;

    void Set(const Ref<SelectableTrophyItemsHolder>& holder);
    /// Returns true if there are several options.
    bool IsSelectable() const noexcept { return _isSelectable; }
    /// Returns the `BonusesId` of the selected option.
    std::optional<int32_t> SelectedBonus() const noexcept { return _selectedBonus; }
    /// Returns the selected options of all groups. If the selection isn't complete, shows a message and returns null.
    static List<int32_t> GetSelectedBonuses(const ContextList<SelectableTrophyItemGroupContext>& groups);

private:
    void OnBonusSelected(int32_t id);

    bool _isSelectable = false;
    std::optional<int32_t> _selectedBonus;
};

}
