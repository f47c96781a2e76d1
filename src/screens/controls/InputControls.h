#pragma once

#include "viewmodel/containers/ContextList.h"

/// \file
/// Small input elements such as drop-down lists and star ratings.

namespace vantrel {

class DropDownItemContext : public Context {
    VANTREL_OBJECT(DropDownItemContext)
    struct Params {
        String Value;
        int32_t Index;
        Action<int32_t> OnClick;
    };
    BoolProperty Selected;
    StringProperty TextValue;
    int32_t Index = 0;

    void Set(const Params& params);
    void OnClickCallback();

private:
    Action<int32_t> _onClick;
};

/// A drop-down list. While it is closed, it shows the selected item.
class DropDownContext : public Context {
    VANTREL_OBJECT(DropDownContext)
public:
    struct Item {
        String Text;  // if empty, the item can't be selected
        int32_t Index;
    };
    Child<ContextList<DropDownItemContext>> DropDownList;
    StringProperty CurrentValue;
    BoolProperty DropDownVisibility;
    /// Raised after the player has selected an item.
    Notice<> OnItemSelected;

    DropDownContext() = default;
    /// `format` is the text for the selected item, for example "Sorted by {0}".
    explicit DropDownContext(String format) : _format(std::move(format)) {}

    /// Fills the list and selects the item with this index. Does nothing if `items` is empty.
    void Set(const List<Item>& items, int32_t index);
    /// Fills the list with these texts. Their indexes are 0, 1, 2 and so on.
    void Set(const List<String>& texts, int32_t index);
    void SetLocalized(const List<String>& textKeys, int32_t index = 0);
    int32_t Index() const noexcept { return _index; }
    void SetIndex(int32_t index);

    /// Opens the list and closes any other open drop-down list.
    void OnOpenClick();
    void OnSelectItem(int32_t index);

protected:
    void OnDisabled() override { DropDownVisibility.Set(false); }

private:
    String _format = "{0}";
    int32_t _index = 0;
};

class SwitchButtonContext : public Context {
    VANTREL_OBJECT(SwitchButtonContext)
    BoolProperty IsOn;

    void Set(bool isOn) { IsOn.Set(isOn); }
    void OnSwitch() { IsOn.Set(!IsOn); }
};

class RateStarContext : public Context {
    VANTREL_OBJECT(RateStarContext)
    struct Parameters {
        int32_t Index;  // starts at 1
        Action<int32_t> OnSelectionChanged;
    };
    BoolProperty Selected;

    void Set(const Parameters& parameters) { _parameters = parameters; }
    void OnClick() { _parameters.OnSelectionChanged.SafeInvoke(_parameters.Index); }

private:
    Parameters _parameters{};
};

/// A rating with stars. The player taps a star to choose the rating.
class StarsHolderContext : public Context {
    VANTREL_OBJECT(StarsHolderContext)
public:
    Child<ContextList<RateStarContext>> RateStars;
    /// The number of stars that the player has chosen, or 0 if the player hasn't chosen a rating yet. `IsCorrectRating`
    /// is true after the player has chosen one.
    IntProperty Rating;
    BoolProperty IsCorrectRating;

    StarsHolderContext() { Rating.OnChange.Subscribe(_onChange); }
    void Init(int32_t starCount, bool allowChanges);

private:
    void Show();
    const Action<> _onChange{this, &StarsHolderContext::Show};
};

class TextSearchControlContext : public Context {
    VANTREL_OBJECT(TextSearchControlContext)
public:
    StringProperty SearchText{""};
    /// Raised with the text to search for, or with "" when the player closes the search results.
    Notice<const String&> OnSearch;

    void ClickSearch();

private:
    bool _isSearching = false;
};

}
