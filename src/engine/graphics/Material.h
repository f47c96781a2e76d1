#pragma once

#include <map>
#include <string>

#include "engine/graphics/Texture.h"
#include "engine/math/Vector4.h"

namespace vantrel {

/// Describes how a mesh or a graphic is drawn. Contains the name of a shader and named values for this shader.
class Material final : public EngineAsset {
    VANTREL_OBJECT(Material)
public:
    /// The default value of `RenderQueue`.
    static constexpr int32_t UsualQueue = 3000;

    String Shader;
    /// Things with a higher value are drawn over those with a lower value if their `SortingOrder` is equal.
    int32_t RenderQueue = UsualQueue;

    // The getters return 0 or null if no value with this name was set.
    float GetFloat(const String& name) const { return GetVector(name).x; }
    void SetFloat(const String& name, float value) { SetVector(name, {value}); }
    Vector4 GetVector(const String& name) const;
    void SetVector(const String& name, const Vector4& value) { _values[name] = value; }
    Color GetColor(const String& name) const;
    void SetColor(const String& name, const Color& value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
    Link<Texture> GetTexture(const String& name) const;
    void SetTexture(const String& name, const Link<Texture>& texture) { _textures[name] = texture; }

    // The main colour and texture are the values "_Color" and "_MainTex". The colour is white by default.
    Color MainColor() const;
    void SetMainColor(const Color& color);
    Link<Texture> MainTexture() const;
    void SetMainTexture(const Link<Texture>& texture);

    /// Returns true if this value or texture was set.
    bool Has(const String& name) const { return _values.contains(name) || _textures.contains(name); }

    /// Returns the material for values that all shaders share. `SoftwareDrawing` has no shaders, so it ignores them.
    static const Link<Material>& Global();

    /// Returns a new material with the same shader and values.
    Link<Material> Copy() const;

private:
    std::map<String, Vector4> _values;
    std::map<String, Link<Texture>> _textures;
};

}
