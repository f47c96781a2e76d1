/*
 * Turns the value of a bound property into a mesh, material, sprite, color or sound for a
 * component of the scene. Most classes here leave the choice to a dictionary or multi-value base,
 * and their `SetNewValue` only receives the chosen entry and hands it on. The color of a mesh
 * depends on a yes-or-no answer instead, and the sound clip is chosen in `OnChange`.
 */
#pragma once

#include "view/binding/common/ChoiceBindings.h"
#include "view/binding/families/BooleanBinding.h"
#include "view/fx/Sounds.h"

namespace vantrel {

class Material;
class Mesh;
class MeshFilter;
class Renderer;
class Sprite;
class SpriteRenderer;

// These bindings change what a renderer shows. If no renderer is set, they use the one of their own node.
class MeshFilterDictionaryBinding : public DictionaryBinding<String, Link<Mesh>> {
    VANTREL_OBJECT(MeshFilterDictionaryBinding)
    Link<vantrel::MeshFilter> MeshFilter;

protected:
    void SetNewValue(const Link<Mesh>& mesh) override;
};
class MultiMaterialBinding : public MultiValueBinding<Link<Material>> {
    VANTREL_OBJECT(MultiMaterialBinding)
    Link<vantrel::Renderer> Renderer;

protected:
    void SetNewValue(const Link<Material>& material) override;
};
// Finds the material by an `int32_t` key, whereas `MultiMaterialBinding` takes it by its place in
// a list.
class MultiMaterialDictionaryBinding : public DictionaryBinding<int32_t, Link<Material>> {
    VANTREL_OBJECT(MultiMaterialDictionaryBinding)
    Link<vantrel::Renderer> Renderer;

protected:
    void SetNewValue(const Link<Material>& material) override;
};
class MultiSpriteNativeBinding : public MultiValueBinding<Link<Sprite>> {
    VANTREL_OBJECT(MultiSpriteNativeBinding)
protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};
class SpriteMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(SpriteMultiColorBinding)
    Link<vantrel::SpriteRenderer> SpriteReceiver;

protected:
    void SetNewValue(const Color& color) override;
};
class MeshRendererColorBinding : public BooleanBinding {
    VANTREL_OBJECT(MeshRendererColorBinding)
    Color DefaultColor = Color::White();
    Color ColorOnChange = Color::Black();
    // `Renderer` needs no `vantrel::` here, because this field has another name. In the classes
    // above, the field of the same name hides the class.
    Link<Renderer> MeshReceiver;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Sets the first track of a music player.
class MusicPlayerTrackBinding : public DictionaryBinding<int32_t, Link<SoundAsset>> {
    VANTREL_OBJECT(MusicPlayerTrackBinding)
    Link<vantrel::MusicPlayer> MusicPlayer;
    bool PlayOnChange = true;

protected:
    void SetNewValue(const Link<SoundAsset>& track) override;
};

/// Chooses the clip that a sound script will play.
class MultiSoundClipBinding : public PropertyBinding {
    VANTREL_OBJECT(MultiSoundClipBinding)
    Link<PlaySound> SoundScript;
    Link<AudioClip> DefaultSound;
    List<Link<AudioClip>> Clips;

protected:
    // `PropertyBinding` has no table of entries, so choosing between `Clips` and `DefaultSound` is
    // left to this method.
    void OnChange() override;
};

}
