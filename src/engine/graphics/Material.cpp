/*
 * Keeps the values of a material in two maps, one for vectors and one for textures. Floats and
 * colours are stored as vectors, so setting a colour replaces a float of the same name. The main
 * colour and texture are ordinary entries under fixed names. One shared material is created on
 * first use and replaced in the `Reset` step.
 */
#include "engine/graphics/Material.h"

#include "base/Register.h"
#include "engine/FrameStep.h"

namespace vantrel {

VANTREL_TYPE(Material, EngineAsset,
    FIELD(Shader),
    FIELD(RenderQueue),
    COMPUTED(MainColor, "Color"),
    COMPUTED(MainTexture, "Texture"))

static const String& ColorName() {
    static const auto& name = *new String("_Color");
    return name;
}
static const String& TextureName() {
    static const auto& name = *new String("_MainTex");
    return name;
}

static Link<Material>& GlobalMaterial() {
    static auto& global = *new Link<Material>(New<Material>());
    return global;
}

// Assigns to the same link, so a reference from `Global` then leads to the new, empty material.
VANTREL_FRAME_STEP(Reset, [] { GlobalMaterial() = New<Material>(); })

const Link<Material>& Material::Global() { return GlobalMaterial(); }

Vector4 Material::GetVector(const String& name) const {
    const auto found = _values.find(name);
    return found == _values.end() ? Vector4() : found->second;
}

Color Material::GetColor(const String& name) const {
    const auto value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}

Link<Texture> Material::GetTexture(const String& name) const {
    const auto found = _textures.find(name);
    return found == _textures.end() ? nullptr : found->second;
}

// Without the check, a missing colour would be (0, 0, 0, 0) instead of white.
Color Material::MainColor() const { return _values.contains(ColorName()) ? GetColor(ColorName()) : Color::White(); }
void Material::SetMainColor(const Color& color) { SetColor(ColorName(), color); }
Link<Texture> Material::MainTexture() const { return GetTexture(TextureName()); }
void Material::SetMainTexture(const Link<Texture>& texture) { SetTexture(TextureName(), texture); }

// The maps are copied, so later changes to one material don't affect the other. A new field must
// be added here too.
Link<Material> Material::Copy() const {
    const auto copy = New<Material>();
    copy->SetName(Name());
    copy->Shader = Shader;
    copy->RenderQueue = RenderQueue;
    copy->_values = _values;
    copy->_textures = _textures;
    return copy;
}

}
