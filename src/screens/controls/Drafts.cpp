#include "screens/controls/Drafts.h"

#include <vector>

#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "services/accounts/AuthManager.h"

namespace vantrel {

static String KeyOf(const String& place) { return Format("Draft.{0}.{1}", AppModel::Auth().GetPlayerKey(), place); }

String Drafts::Get(const String& place) {
    LocalSettings settings;
    const auto key = KeyOf(place);
    const auto id = AppModel::UserId();
    // Older versions stored drafts under keys without the login server, and even older ones without the game world.
    for (const auto& old : {Format("Draft.{0}.{1}.{2}", AppModel::Auth().GetCurrentClusterId().value_or(-1), id, place),
                            Format("Draft.{0}.{1}", id, place)}) {
        const auto text = settings.GetString(old);
        if (text == "") continue;
        if (!settings.IsExist(key)) settings.SetString(key, text);
        settings.DeleteKey(old);
    }
    return settings.GetString(key);
}

void Drafts::Keep(const String& place, const String& text) {
    if (text == "")
        LocalSettings().DeleteKey(KeyOf(place));
    else
        LocalSettings().SetString(KeyOf(place), text);
}

String Drafts::Take(const String& place) {
    const auto text = Get(place);
    Keep(place, "");
    return text;
}

static std::vector<DraftProperty*>& Opened() {
    static std::vector<DraftProperty*> opened;
    return opened;
}

DraftProperty::~DraftProperty() { std::erase(Opened(), this); }

void DraftProperty::Open(const String& place) {
    const auto text = Drafts::Get(place);
    if (_place.IsNull()) Opened().push_back(this);
    _place = place;
    Set(text);
}

void DraftProperty::OnSent(const String& place, const String& text) {
    const auto now = Drafts::Get(place);
    if (!now.StartsWith(text)) return;
    // The player may have continued typing while the message was being sent. Keep only the new text.
    const auto rest = now.Substring(text.Size()).TrimStart(" \n");
    for (size_t i = 0; i < Opened().size(); ++i)
        if (auto& each = *Opened()[i]; each._place == place && each.Value() == now) each.Set(rest);
    Drafts::Keep(place, rest);
}

bool DraftProperty::SetImpl(String value, bool forceNotify) {
    const bool hasChanged = StringProperty::SetImpl(std::move(value), forceNotify);
    if (hasChanged && !_place.IsNull()) Drafts::Keep(_place, Value());
    return hasChanged;
}

}
