#include "session/launch/DeepLinkData.h"

#include "base/Number.h"
#include "base/text/Url.h"

namespace vantrel {

Dictionary<String, String> DeepLinkData::ParseQueryString(const String& text) {
    auto parameters = Dictionary<String, String>::New();
    for (const auto& [name, value] : ParseQuery(text)) {
        const auto key = name.ToLower();
        String first;
        parameters.Set(key, parameters.TryGetValue(key, first) ? first + "," + value : value);
    }
    return parameters;
}

Ref<DeepLinkData> DeepLinkData::CreateFromUrlData(const String& url) {
    const auto parameters = ParseQueryString(url);
    const auto get = [&](const char* name) { return parameters.GetValueOrDefault(name); };
    const auto getNumber = [&](const char* name) {
        int32_t number = 0;
        return TryParse(get(name).ViewOrEmpty(), number) ? number : 0;
    };
    auto data = New<DeepLinkData>();
    data->Target = static_cast<DeepLinkTarget>(getNumber("t"));
    data->FormTarget = getNumber("f");
    data->BattleId = get("b");
    data->CurrentEmail = get("c");
    data->NewEmail = get("e");
    data->Restart = !String::IsNullOrEmpty(get("r"));
    data->ClearPassword = !String::IsNullOrEmpty(get("rp"));
    CreateCampaignData(*data, parameters);
    return data;
}

void DeepLinkData::CreateCampaignData(DeepLinkData& data, const Dictionary<String, String>& parameters) {
    const auto source = parameters.GetValueOrDefault("sr");
    if (String::IsNullOrEmpty(source)) return;
    data.UtmSource = source;
    data.UtmCampaign = parameters.GetValueOrDefault("cm");
    data.UtmMedium = parameters.GetValueOrDefault("md");
    data.UtmTerm = parameters.GetValueOrDefault("tr");
    data.UtmContent = parameters.GetValueOrDefault("cn");
}

}
