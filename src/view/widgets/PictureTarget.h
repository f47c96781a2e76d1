#pragma once

#include "engine/nodes/SceneNode.h"
#include "view/resources/AwaitedContent.h"

namespace vantrel {

class Image;
class Sprite;
class SpriteRenderer;

/// The component that shows a picture: an `Image` or a `SpriteRenderer`. If both are null, `FindTargets` finds the
/// components of the node.
class PictureTarget {
public:
    Link<vantrel::Image> Image;
    Link<vantrel::SpriteRenderer> SpriteRenderer;

protected:
    void FindTargets(const SceneNode& node);
    void ShowSprite(const Link<Sprite>& sprite) const;
};

/// Downloads a picture from a web address. If this fails, logs it and doesn't call `onLoaded`.
void DownloadSprite(const String& url, Action<const Link<Sprite>&> onLoaded);

}
