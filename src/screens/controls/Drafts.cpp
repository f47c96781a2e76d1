#include "screens/controls/Drafts.h"

#include <vector>

#include "base/Number.h"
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

/// Returns the key under which the sending time of a draft is stored. This is the server's time when the draft was
/// first sent. It is stored because the player may close the screen before the server has answered.
static String SendingTimeOf(const String& place) { return place + ".sent"; }

/// Keeps a text that wasn't sent yet.
static void KeepUnsent(const String& place, const String& text) {
    Drafts::Keep(place, text);
    Drafts::Keep(SendingTimeOf(place), "");
}

DraftProperty::~DraftProperty() { std::erase(OpenDrafts(), this); }

void DraftProperty::Open(const String& place) {
    if (_place.IsNull()) OpenDrafts().push_back(this);
    // While `_place` is null, `SetAndNotify` doesn't save the draft. The draft may have been sent already, and saving
    // it would delete its sending time.
    _place = nullptr;
    // Even if the text stays the same, the input field must forget the changes of the old draft.
    SetAndNotify(Drafts::Get(place));
    _place = place;
}

void DraftProperty::OnSent(const String& place, const String& text) {
    const auto currentText = Drafts::Get(place);
    // The player could type while the message was being sent. If the sent text was changed, keep the whole draft. If
    // something was added at the end, keep only this new text.
    if (!currentText.StartsWith(text)) return;
    const auto newText = currentText.Substring(text.Size()).TrimStart(" \n");
    for (size_t i = 0; i < OpenDrafts().size(); ++i)
        if (auto& draft = *OpenDrafts()[i]; draft._place == place && draft.Value() == currentText) draft.Set(newText);
    KeepUnsent(place, newText);
}

void DraftProperty::OnSending() {
    // If the player sends the same text again, keep the time of the first attempt. The server may have received this
    // attempt.
    const auto timePlace = SendingTimeOf(_place);
    if (Drafts::Get(timePlace) == "")
        Drafts::Keep(timePlace, vantrel::ToString(AppModel::ServerTime().UtcNow().Ticks()));
}

void DraftProperty::OnListed(const String& text, DateTime time) {
    int64_t sendingTicks = 0;
    const bool wasSent = TryParse(Drafts::Get(SendingTimeOf(_place)).View(), sendingTicks);
    if (!wasSent || time.Ticks() < sendingTicks) return;
    if (text == ProfanityManager::Censor(Value().Trim())) Set("");  // swear words are replaced in all listed messages
}

bool DraftProperty::SetImpl(String value, bool forceNotify) {
    const bool hasChanged = StringProperty::SetImpl(std::move(value), forceNotify);
    if (hasChanged && !_place.IsNull()) KeepUnsent(_place, Value());
    return hasChanged;
}

}
