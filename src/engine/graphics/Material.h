#pragma once

#include <map>
#include <string>

#include "engine/graphics/Texture.h"
#include "engine/math/Vector4.h"

namespace vantrel {

/// With what something is drawn: a shader by name, with its named values.
class Material final : public EngineAsset {
    VANTREL_OBJECT(Material)
public:
    /// What materials have that tell no queue of their own.
    static constexpr int32_t UsualQueue = 3000;
    /// From which one on things are drawn from back to front, since one may be seen through another.
    static constexpr int32_t FirstTransparentQueue = 2501;

    String Shader;
    /// Lower ones are drawn first.
    int32_t RenderQueue = UsualQueue;

    // A value that isn't set is 0 or absent.
    float GetFloat(const String& name) const { return GetVector(name).x; }
    void SetFloat(const String& name, float value) { SetVector(name, {value}); }
    Vector4 GetVector(const String& name) const;
    void SetVector(const String& name, const Vector4& value) { _values[name] = value; }
    Color GetColor(const String& name) const;
    void SetColor(const String& name, const Color& value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
    Link<Texture> GetTexture(const String& name) const;
    void SetTexture(const String& name, const Link<Texture>& texture) { _textures[name] = texture; }

    // What all drawing goes by: "_Color", white unless it is set, and "_MainTex".
    Color MainColor() const;
    void SetMainColor(const Color& color);
    Link<Texture> MainTexture() const;
    void SetMainTexture(const Link<Texture>& texture);

    /// Whether it has a value or texture of its own by this name.
    bool Has(const String& name) const { return _values.contains(name) || _textures.contains(name); }

    /// Its values are those of all shaders, as the colour of the rain.
    static const Link<Material>& Global();

    /// A new one with the same shader and values.
    Link<Material> Copy() const;

private:
    std::map<String, Vector4> _values;
    std::map<String, Link<Texture>> _textures;
};

}
