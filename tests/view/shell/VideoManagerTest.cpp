/*
 * Checks that a video info answer, a query string with a stream list encoded inside it, yields the
 * decoded address of the first stream, or an empty string if there is none.
 */
#include "view/shell/VideoManager.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(VideoManagerTest, TheFirstStreamOfAVideoIsFound) {
    const struct {
        const char *info, *url;
    } cases[] = {
        {"status=ok&url_encoded_fmt_stream_map=itag%3D22%26url%3Dhttps%253A%252F%252Fv.example%252Fplay%253Fid%253D1%2Citag%3D18%26url%3Dother",
         "https://v.example/play?id=1"},
        {"status=fail&reason=gone", ""},
        {"url_encoded_fmt_stream_map=itag%3D22", ""},
        {"", ""},
    };
    for (const auto& [info, url] : cases) EXPECT_EQ(VideoManager::GetDirectVideoUrlFromVideoInfo(info), url) << info;
}

}
}
