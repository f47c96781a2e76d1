#include "screens/controls/InputControls.h"

#include "base/Register.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(DropDownItemContext, Context, FIELD(Selected), FIELD(TextValue), METHOD(OnClickCallback))
VANTREL_TYPE(DropDownContext, Context,
    FIELD(DropDownList), FIELD(CurrentValue), FIELD(DropDownVisibility), METHOD(OnOpenClick))
VANTREL_TYPE(SwitchButtonContext, Context, FIELD(IsOn), METHOD(OnSwitch))
VANTREL_TYPE(RateStarContext, Context, FIELD(Selected), METHOD(OnClick))
VANTREL_TYPE(StarsHolderContext, Context, FIELD(RateStars), FIELD(IsCorrectRating))
VANTREL_TYPE(TextSearchControlContext, Context, FIELD(SearchText), METHOD(ClickSearch))

void DropDownItemContext::Set(const Params& params) {
    TextValue.Set(params.Value);
    Index = params.Index;
    _onClick = params.OnClick;
}

void DropDownItemContext::OnClickCallback() {
    Selected.Set(true);
    _onClick.SafeInvoke(Index);
}

/// Items without a text can't be chosen now, so they are hidden. If the item with this index is hidden, selects the
/// first visible item.
void DropDownContext::Set(const List<Item>& items, int32_t index) {
    if (!items || items.Count() == 0) return;
    const auto shownItems = items.Where([](const Item& item) { return !String::IsNullOrEmpty(item.Text); }).ToList();
    DropDownList->Set(shownItems.Select([this](const Item& item) {
        return DropDownItemContext::Params{item.Text, item.Index, {this, &DropDownContext::OnSelectItem}};
    }));
    const bool isShown = shownItems.Any([index](const Item& item) { return item.Index == index; });
    const bool selectsFirstItem = !isShown && shownItems.Count() > 0;
    SetIndex(selectsFirstItem ? shownItems[0].Index : index);
}

void DropDownContext::Set(const List<String>& texts, int32_t index) {
    if (!texts) return;
    auto items = List<Item>::New();
    for (const auto& text : texts) items.Add({text, items.Count()});
    Set(items, index);
}

void DropDownContext::SetLocalized(const List<String>& textKeys, int32_t index) {
    if (!textKeys) return;
    // An empty key stands for a hidden item. Don't remove it here, because the index of an item is its position in
    // `textKeys`.
    Set(textKeys.Select([](const String& key) { return String::IsNullOrEmpty(key) ? key : Localized(key); }), index);
}

/// Selects the item with this index and shows its text. Closes the list if this changes the selection.
void DropDownContext::SetIndex(int32_t index) {
    // Screens also call this function when they refresh, usually with the item that is already selected. Then the list
    // stays open, because the player may be choosing another item.
    const bool hasChanged = _index != index;
    _index = index;
    for (int32_t i = 0; i < DropDownList->Count(); ++i) {
        const auto item = (*DropDownList)[i];
        item->Selected.Set(item->Index == index);
        if (item->Index != index) continue;
        CurrentValue.SetFormat(_format, item->TextValue.Value());
        if (hasChanged) DropDownVisibility.Set(false);
    }
}

void DropDownContext::OnOpenClick() {
    // Only one list can be open at a time, so close the list that was opened before.
    static Weak<DropDownContext> openedLast;
    if (const Ref other = openedLast.Lock(); other && other != this) other->DropDownVisibility.Set(false);
    openedLast = this;
    DropDownVisibility.Set(!DropDownVisibility);
}

void DropDownContext::OnSelectItem(int32_t index) {
    SetIndex(index);
    DropDownVisibility.Set(false);
    OnItemSelected.Raise();
}

void StarsHolderContext::Init(int32_t starCount, bool allowChanges) {
    auto stars = List<RateStarContext::Parameters>::New();
    for (int32_t i = 1; i <= starCount; ++i)
        stars.Add({i, allowChanges ? Action<int32_t>([this](int32_t index) { Rating.Set(index); }) : nullptr});
    RateStars->Set(stars);
    Show();
}

void StarsHolderContext::Show() {
    for (int32_t i = 0; i < RateStars->Count(); ++i) (*RateStars)[i]->Selected.Set(Rating > i);
    IsCorrectRating.Set(Rating >= 1 && Rating <= RateStars->Count());
}

void TextSearchControlContext::ClickSearch() {
    const auto text = SearchText.Value().Trim();
    if (text == "" && !_isSearching) return;
    _isSearching = text != "";
    if (!_isSearching) SearchText.Set("");
    OnSearch.Raise(text);
}

}
