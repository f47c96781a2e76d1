#include "screens/controls/Drafts.h"

#include <vector>

#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "services/accounts/AuthManager.h"

namespace vantrel {

static String GetKey(const String& place) { return Format("Draft.{0}.{1}", AppModel::Auth().GetPlayerKey(), place); }

/// Returns the draft for the input field `place`, or "" if there is none. Moves drafts of older versions to their new
/// key.
String Drafts::Get(const String& place) {
    LocalSettings settings;
    const auto key = GetKey(place);
    const auto id = AppModel::UserId();
    // Older versions of the game stored drafts under other keys, with or without the id of the game world
    // (`ClusterId`). Move their drafts to the new key.
    for (const auto& oldKey :
         {Format("Draft.{0}.{1}.{2}", AppModel::Auth().GetCurrentClusterId().value_or(-1), id, place),
          Format("Draft.{0}.{1}", id, place)}) {
        const auto text = settings.GetString(oldKey);
        if (text == "") continue;
        if (!settings.IsExist(key)) settings.SetString(key, text);
        settings.DeleteKey(oldKey);
    }
    return settings.GetString(key);
}

void Drafts::Keep(const String& place, const String& text) {
    if (text == "")
        LocalSettings().DeleteKey(GetKey(place));
    else
        LocalSettings().SetString(GetKey(place), text);
}

String Drafts::Take(const String& place) {
    const auto text = Get(place);
    Keep(place, "");
    return text;
}

static std::vector<DraftProperty*>& OpenDrafts() {
    static std::vector<DraftProperty*> opened;
    return opened;
}

DraftProperty::~DraftProperty() { std::erase(OpenDrafts(), this); }

void DraftProperty::Open(const String& place) {
    const auto text = Drafts::Get(place);
    if (_place.IsNull()) OpenDrafts().push_back(this);
    _place = place;
    Set(text);
}

/// Removes the sent text from the draft and from all input fields that show this draft. Text that the player has added
/// in the meantime is kept.
void DraftProperty::OnSent(const String& place, const String& text) {
    const auto currentText = Drafts::Get(place);
    if (!currentText.StartsWith(text)) return;
    // The player may have continued typing while the message was being sent. Keep only the new text.
    const auto newText = currentText.Substring(text.Size()).TrimStart(" \n");
    for (size_t i = 0; i < OpenDrafts().size(); ++i)
        if (auto& draft = *OpenDrafts()[i]; draft._place == place && draft.Value() == currentText) draft.Set(newText);
    Drafts::Keep(place, newText);
}

bool DraftProperty::SetImpl(String value, bool forceNotify) {
    const bool hasChanged = StringProperty::SetImpl(std::move(value), forceNotify);
    if (hasChanged && !_place.IsNull()) Drafts::Keep(_place, Value());
    return hasChanged;
}

}
