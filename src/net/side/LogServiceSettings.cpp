#include "net/side/LogServiceSettings.h"

#include "base/Register.h"
#include "json/JsonMain.h"

namespace vantrel {

VANTREL_TYPE(LogServiceSettings, Object, nullptr,
    FIELD(ServiceUrl, "u"),
    FIELD(NetworkTestUrls, "t"),
    FIELD(StackTraceEnabled, "s"))

Ref<LogServiceSettings> LogServiceSettings::Create(const List<String>& signInParameters) {
    constexpr std::string_view key = "logService:";
    for (const String& parameter : signInParameters) {
        if (!parameter.ViewOrEmpty().starts_with(key)) continue;
        if (auto settings = JsonMain::FromJsonStr<LogServiceSettings>(parameter.View().substr(key.size())))
            return settings;
        break;
    }
    return New<LogServiceSettings>();
}

}
