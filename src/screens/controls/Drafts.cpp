#include "screens/controls/Drafts.h"

#include <vector>

#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "net/ServerTimeManager.h"
#include "services/accounts/AuthManager.h"
#include "services/text/ProfanityManager.h"

namespace vantrel {

static String GetKey(const String& place) { return Format("Draft.{0}.{1}", AppModel::Auth().GetPlayerKey(), place); }

String Drafts::Get(const String& place) { return LocalSettings().GetString(GetKey(place)); }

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

void DraftProperty::OnSent(const String& place, const String& text) {
    const auto currentText = Drafts::Get(place);
    // The player could type while the message was being sent. If the sent text was changed, keep the whole draft. If
    // something was added at the end, keep only this new text.
    if (!currentText.StartsWith(text)) return;
    const auto newText = currentText.Substring(text.Size()).TrimStart(" \n");
    for (size_t i = 0; i < OpenDrafts().size(); ++i)
        if (auto& draft = *OpenDrafts()[i]; draft._place == place && draft.Value() == currentText) draft.Set(newText);
    Drafts::Keep(place, newText);
}

void DraftProperty::OnSending() {
    // If the player sends the same text again, keep the time of the first attempt. The server may have received this
    // attempt.
    if (!_sendingTime) _sendingTime = AppModel::ServerTime().UtcNow();
}

void DraftProperty::OnListed(const String& text, DateTime time) {
    if (!_sendingTime || time < *_sendingTime) return;
    if (text == ProfanityManager::Censor(Value().Trim())) Set("");  // swear words are replaced in all listed messages
}

bool DraftProperty::SetImpl(String value, bool forceNotify) {
    const bool hasChanged = StringProperty::SetImpl(std::move(value), forceNotify);
    if (hasChanged) _sendingTime.reset();
    if (hasChanged && !_place.IsNull()) Drafts::Keep(_place, Value());
    return hasChanged;
}

}
