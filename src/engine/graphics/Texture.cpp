#include "engine/graphics/Texture.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Texture, EngineAsset, "Engine.Texture")

void Texture::Resize(int32_t width, int32_t height) {
    _width = width;
    _height = height;
    _pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), {});
    Changed();
}

}
