/*
 * Puts a sprite into the picture components of a node, and makes sprites from downloaded JPEG or
 * PNG data. `ShowSprite` only reaches components whose links are already set, by the owner or by
 * `FindTargets`.
 */
#include "view/widgets/PictureTarget.h"

#include "core/LogManager.h"
#include "engine/drawing/Jpeg.h"
#include "engine/drawing/Png.h"
#include "engine/graphics/Renderer.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "net/web/Loader.h"

namespace vantrel {

static constinit Logger Log("PictureTarget");

void PictureTarget::FindTargets(const SceneNode& node) {
    // One link that is already set is enough to skip the search, so a chosen target isn't
    // replaced.
    if (Image || SpriteRenderer) return;
    Image = node.Get<vantrel::Image>();
    SpriteRenderer = node.Get<vantrel::SpriteRenderer>();
}
void PictureTarget::ShowSprite(const Link<Sprite>& sprite) const {
    if (Image) {
        Image->SetSprite(sprite);
        Image->SetEnabled(static_cast<bool>(sprite));  // an image without a sprite would be a white rectangle
    }
    if (SpriteRenderer) SpriteRenderer->Sprite = sprite;
}

void DownloadSprite(const String& url, Action<const Link<Sprite>&> onLoaded) {
    if (!url.StartsWith("https://") && !url.StartsWith("http://"))
        return Log.Error("A picture can't be downloaded: this is no web address");
    Loader::Load(
        New<Download>(url),
        [onLoaded](const Ref<Download>& download) {
            // The data itself decides the format, not the ending of the address: what isn't JPEG
            // is read as PNG.
            const auto data = download->Data.View();
            const auto sprite = Sprite::Of(Jpeg::IsJpeg(data) ? Jpeg::Read(data) : Png::Read(data));
            sprite->Pivot = {};  // the lower left corner
            onLoaded(sprite);
        },
        [](const Ref<Download>& download) { Log.InfoFormat("A picture wasn't downloaded: {0}", download->Error()); });
}

}
