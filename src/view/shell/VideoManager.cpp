#include "view/shell/VideoManager.h"

#include "base/Dictionary.h"
#include "base/text/Format.h"
#include "base/text/Url.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/web/WebHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"

namespace vantrel {

static constinit Logger Log("VideoManager");

bool VideoManager::IsAvailable() {
    const auto features = Features();
    if (!features || !features->Video->CanPlayYoutubeVideo) return false;
    return !String::IsNullOrEmpty(features->Video->UseServerToGetLink ? features->Video->ServerUrlFormat
                                                                      : BuildSettingsConfig::VideoServiceUrl());
}

/// Asks a server for the address of the video.
void VideoManager::PlayYoutubeVideo(const String& videoId, const Action<>& onPlayStart, const Action<>& onPlayError) {
    if (!IsAvailable()) {
        Log.Warn("Play youtube video functionality is disabled.");
        return onPlayError.SafeInvoke();
    }
    if (String::IsNullOrEmpty(videoId)) {
        Log.Error("Cant play video: Video id is null or empty.");
        return onPlayError.SafeInvoke();
    }
    const auto play = [=](const String& url) {
        if (String::IsNullOrEmpty(url)) return onPlayError.SafeInvoke();
        Log.InfoFormat("Try show video: [id={0}] [url={1}]", videoId, HideQueryValues(url));
        onPlayStart.SafeInvoke();
        AppViewModel::AppView()->OpenUrl(url);
    };
    const auto fail = [=](const ExceptionRef& error) {
        Log.ErrorFormat(error, "Error during resolving video link. Id {0}", videoId);
        onPlayError.SafeInvoke();
    };
    const auto id = EscapeUrl(videoId.View());
    const auto& video = *Features()->Video;
    // There are two ways to get the address of the video file. With `UseServerToGetLink`, a server of the game returns
    // only this address. Otherwise, the video service returns a long text about the video, which contains the address.
    if (video.UseServerToGetLink)
        WebHelper::SendRequest(Format(video.ServerUrlFormat, id),
                               "key=" + EscapeUrl(BuildSettingsConfig::VideoLinkKey().ViewOrEmpty()),
                               {{"Content-Type", "application/x-www-form-urlencoded"}}, play, fail);
    else
        WebHelper::SendRequest(Format("{0}/get_video_info?&video_id={1}", BuildSettingsConfig::VideoServiceUrl(), id),
                               [=](const String& info) { play(GetDirectVideoUrlFromVideoInfo(info)); }, fail);
}

/// Returns the value of `name` from a text such as "name=value&other=value".
static String ValueOf(const String& form, std::string_view name) {
    String value = "";
    for (const auto& [each, escaped] : ParseQuery(form))
        if (each == name) value = UnescapeUrl(escaped.View(), PlusSign::IsSpace);
    return value;
}

String VideoManager::GetDirectVideoUrlFromVideoInfo(const String& videoInfo) {
    // The service offers the video in several formats, separated by commas. Use the first one.
    const auto streams = ValueOf(videoInfo, "url_encoded_fmt_stream_map");
    return ValueOf(streams.View().substr(0, streams.View().find(',')), "url");
}

}
