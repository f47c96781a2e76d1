#include "services/side/TrackerCmd.h"

#include "base/text/Format.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "services/debug/DebugManager.h"
#include "services/game/GameServerConnectionStatus.h"

namespace vantrel {

static constinit Logger Log("TrackerCmd");

static String ServiceUrl() {
    String url = BuildSettingsConfig::TrackerUrl();
    if (String::IsNullOrEmpty(url)) throw InvalidOperationException("Tracker Url must be set");
    return url;
}

TrackerRequest::TrackerRequest() : HttpRequest(ServiceUrl(), "GET", "TrackerRequest") {}

/// Adds the game's id and the device's advertising id to the URL. The caller has stored the advertising id in `Ifa` or
/// `Aid`. Does this only for the first attempt, because a retry uses the same URL again.
void TrackerRequest::OnPreBuildWebRequest() {
    AppModel::Debug().CommandProcess();  // development screens can delay requests or make them fail
    if (_built) return;
    OnSending();
    if (HttpMethod != "GET") throw NotSupportedException("POST nod supported");
    String url = Format("{0}?&t=1&app={1}", Url(), BuildSettingsConfig::ApplicationId());
    if (!String::IsNullOrEmpty(Ifa))
        url += "&ifa=" + EscapeUrl(Ifa);
    else if (!String::IsNullOrEmpty(Aid))
        url += "&aid=" + EscapeUrl(Aid);
    SetUrl(url);
    _built = true;
}

bool TrackerResponse::InitJsonOnOk() {
    const String text = ReadBody();
    if (TryTakeFault(text)) return false;
    Accept(text);
    return true;
}

Ref<TrackerResponse> BaseTrackerCmd::Response() const noexcept {
    return static_cast<TrackerResponse*>(HttpCmd::Response().Get());
}

void BaseTrackerCmd::OnError() {
    Log.WarnFormat("{0}: ERROR, FaultDto - {1}\n{2}/{3}", Tag(), Response()->FaultDto,
                   GameServerConnectionStatus::ErrorsInARow(), GameServerConnectionStatus::MaxErrorsInRow);
}

}
