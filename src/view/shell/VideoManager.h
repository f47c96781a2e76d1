#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// Plays videos from the internet in the player's browser.
class VideoManager {
public:
    /// Returns true if videos can be played. Returns false if the server forbids videos or if no video service is
    /// configured.
    static bool IsAvailable();
    /// Opens the video with this id in the browser. Calls `onPlayStart` shortly before that, or `onPlayError` if the
    /// video has no address.
    static void PlayYoutubeVideo(const String& videoId, const Action<>& onPlayStart, const Action<>& onPlayError);
    /// Returns the address of the video file from `videoInfo`, the answer of the video service. Returns an empty string
    /// if the answer contains no address.
    static String GetDirectVideoUrlFromVideoInfo(const String& videoInfo);
};

}
