#pragma once

#include "view/binding/BooleanBinding.h"
#include "view/binding/ChoiceBindings.h"
#include "view/fx/Sounds.h"

namespace vantrel {

class Material;
class Mesh;
class MeshFilter;
class Renderer;

// Most bindings in this header change the mesh, the material, the picture or the colour of a renderer. If the template
// doesn't set the renderer, a binding uses the renderer of its own node.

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
class MultiMaterialDictionaryBinding : public DictionaryBinding<int32_t, Link<Material>> {
    VANTREL_OBJECT(MultiMaterialDictionaryBinding)
    Link<vantrel::Renderer> Renderer;

protected:
    void SetNewValue(const Link<Material>& material) override;
};
class MeshRendererColorBinding : public BooleanBinding {
    VANTREL_OBJECT(MeshRendererColorBinding)
    Color DefaultColor = Color::White();
    Color ColorOnChange = Color::Black();
    Link<Renderer> MeshReceiver;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Sets the first track of a music player. The bound property contains the key of the track.
class MusicPlayerTrackBinding : public DictionaryBinding<int32_t, Link<SoundAsset>> {
    VANTREL_OBJECT(MusicPlayerTrackBinding)
    Link<vantrel::MusicPlayer> MusicPlayer;
    bool PlayOnChange = true;

protected:
    void SetNewValue(const Link<SoundAsset>& track) override;
};

/// Chooses the clip that `SoundScript` will play. The bound property contains the index of the clip in `Clips`.
class MultiSoundClipBinding : public PropertyBinding {
    VANTREL_OBJECT(MultiSoundClipBinding)
    Link<PlaySound> SoundScript;
    Link<AudioClip> DefaultSound;
    List<Link<AudioClip>> Clips;

protected:
    void OnChange() override;
};

}
