#include "services/text/Localizer.h"

#include "base/AtomicRef.h"

namespace vantrel {

namespace {

AtomicRef<ILocalizator>& Installed() {
    static auto& installed = *new AtomicRef<ILocalizator>();
    return installed;
}

}

String LocalizationPolicyThrowException::OnKeyNotFoundHandler(const String& key) { throw LocalizationKeyNotFound(key); }

LocalizationKeyNotFound::LocalizationKeyNotFound(String key)
    : InvalidOperationException(Format("Localization key \"{0}\" not found.", key)), _key(std::move(key)) {}

Ref<ILocalizator> Localizer::Instance() { return Installed().Load(); }

void Localizer::Init(Ref<ILocalizator> implementation) { Installed().Store(std::move(implementation)); }

String Localizer::SafeLocalize(const String& key) {
    const auto localizer = Instance();
    return localizer ? localizer->Localize(key) : key;
}

bool Localizer::HasLocale(std::string_view locale) {
    const auto localizer = Instance();
    return localizer && localizer->Locale() == locale;
}

}
