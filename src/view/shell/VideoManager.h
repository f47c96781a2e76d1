#pragma once

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// Plays videos of the web, in the player's browser.
class VideoManager {
public:
    /// The sign-in may forbid them, and somebody has to tell where they are.
    static bool IsAvaliable();
    /// Finds out where the video is. One of the two is called then, also when there is nothing to play.
    static void PlayYoutubeVideo(const String& videoId, const Action<>& onPlayStart, const Action<>& onPlayError);
    /// "" when the service tells of none.
    static String GetDirectVideoUrlFromVideoInfo(const String& videoInfo);
};

}
