#include "session/launch/DeepLinkData.h"

#include "base/Number.h"
#include "base/text/Url.h"

namespace vantrel {

Dictionary<String, String> DeepLinkData::ParseQueryString(const String& text) {
    auto parameters = Dictionary<String, String>::New();
    for (const auto& [name, value] : ParseQuery(text)) {
        const auto key = name.ToLower();
        String earlierValues;
        const bool isRepeated = parameters.TryGetValue(key, earlierValues);
        parameters.Set(key, isRepeated ? earlierValues + "," + value : value);
    }
    return parameters;
}

/// Parses a link that opens the game. The parameters have short names: "t=1&f=5" opens the form 5, because "t" is the
/// target and "f" the form. Missing numbers become 0, missing texts become null.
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

/// Reads the advertising campaign that the link belongs to. Without a source ("sr"), the link belongs to no campaign,
/// so the other parameters are ignored.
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
