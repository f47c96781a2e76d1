#include "screens/controls/Drafts.h"

#include "core/AppModel.h"
#include "viewmodel/AppViewModelOf.h"

namespace vantrel {

/// Another account may be used next.
static std::string KeyOf(const String& place) {
    return std::string(Format("{0}.{1}", AppModel::UserId(), place).View());
}

String Drafts::Get(const String& place) {
    const auto& texts = AppViewModelOf<Drafts>::Impl()->_texts;
    const auto found = texts.find(KeyOf(place));
    return found == texts.end() ? String("") : found->second;
}

void Drafts::Keep(const String& place, const String& text) {
    auto& texts = AppViewModelOf<Drafts>::Impl()->_texts;
    if (text == "")
        texts.erase(KeyOf(place));
    else
        texts[KeyOf(place)] = text;
}

String Drafts::Take(const String& place) {
    const auto text = Get(place);
    Keep(place, "");
    return text;
}

void DraftProperty::Open(const String& place) {
    const auto text = Drafts::Get(place);
    _place = place;
    Set(text);
}

void DraftProperty::OnSent(const String& place, const String& text) {
    if (place == _place && Value() == text) Set("");
    if (Drafts::Get(place) == text) Drafts::Keep(place, "");
}

bool DraftProperty::SetImpl(String value, bool forceNotify) {
    const bool hasChanged = StringProperty::SetImpl(std::move(value), forceNotify);
    if (hasChanged && !_place.IsNull()) Drafts::Keep(_place, Value());
    return hasChanged;
}

}
