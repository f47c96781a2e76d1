#pragma once

#include "viewmodel/containers/ContextList.h"

/// \file
/// Small elements that take the player's choice.

namespace vantrel {

class DropDownItemContext : public SimpleContext {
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

/// A closed list that shows the chosen one.
class DropDownContext : public SimpleContext {
    VANTREL_OBJECT(DropDownContext)
public:
    struct Item {
        String Text;  // empty: can't be chosen
        int32_t Index;
    };
    Child<ContextList<DropDownItemContext>> DropDownList;
    StringProperty CurrValue;
    BoolProperty DropDownVisibility;
    /// After the player chose one.
    Notice<> OnItemSelected;

    DropDownContext() = default;
    /// How the chosen one is written: "Sorted by {0}".
    explicit DropDownContext(String format) : _format(std::move(format)) {}

    /// Nothing happens without items.
    void Set(const List<Item>& items, int32_t index);
    /// Numbered by their places; `isLocalized` for keys of texts.
    void Set(const List<String>& texts, int32_t index, bool isLocalized = false);
    int32_t Index() const noexcept { return _index; }
    void SetIndex(int32_t index);

    /// Closes any other one.
    void OnOpenClick();
    void OnSelectItem(int32_t index);

protected:
    void OnDisabled() override { DropDownVisibility.Set(false); }

private:
    String _format = "{0}";
    int32_t _index = 0;
};

/// Of several, one is chosen. An item has `BoolProperty IsActive`, which it shows, and `Notice<> OnActivate`, which it
/// raises when the player taps it.
template <class TItem>
class RadioButtonContext : public SimpleContext {
public:
    Child<ContextList<TItem>> Items;
    Action<const Ref<TItem>&> OnSelect;

    /// The first one that is active already is chosen, or else the first.
    template <class Datas>
    void Set(const Datas& datas) {
        Items->Set(datas);
        Ref<TItem> chosen;
        for (int32_t i = 0; i < Items->Count(); ++i) {
            const auto item = (*Items)[i];
            item->OnActivate = [this, item = item.Get()] { Activate(Ref(item)); };
            if (!chosen && item->IsActive) chosen = item;
        }
        if (!chosen && Items->Count() > 0) chosen = (*Items)[0];
        if (chosen) Activate(chosen);
    }
    void Activate(const Ref<TItem>& chosen) {
        for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->IsActive.Set((*Items)[i] == chosen);
        OnSelect.SafeInvoke(chosen);
    }
};

class SwitchButtonContext : public SimpleContext {
    VANTREL_OBJECT(SwitchButtonContext)
    BoolProperty IsOn;

    void Set(bool isOn) { IsOn.Set(isOn); }
    void OnSwitch() { IsOn.Set(!IsOn); }
};

class RateStarContext : public SimpleContext {
    VANTREL_OBJECT(RateStarContext)
    struct Parameters {
        int32_t Index;  // from 1 on
        Action<int32_t> OnSelectionChanged;
    };
    BoolProperty Selected;

    void Set(const Parameters& parameters) { _parameters = parameters; }
    void OnClick() { _parameters.OnSelectionChanged.SafeInvoke(_parameters.Index); }

private:
    Parameters _parameters{};
};

/// A rating in stars.
class StarsHolderContext : public SimpleContext {
    VANTREL_OBJECT(StarsHolderContext)
public:
    Child<ContextList<RateStarContext>> RateStars;
    /// 0 for none yet.
    IntProperty Rating;
    BoolProperty IsCorrectRating;

    StarsHolderContext() { Rating.OnChange.Subscribe(_onChange); }
    void Init(int32_t starCount, bool allowChanges);

private:
    void Show();
    const Action<> _onChange{this, &StarsHolderContext::Show};
};

class TextSearchControllContext : public SimpleContext {
    VANTREL_OBJECT(TextSearchControllContext)
public:
    StringProperty SearchText{""};
    /// With "" when the player has seen enough of what he found.
    Notice<const String&> OnSearch;

    void ClickSearch();

private:
    bool _isSearching = false;
};

}
