#include "extras/binding/RendererBindings.h"

#include "base/Register.h"
#include "engine/graphics/Renderer.h"

namespace vantrel {

static constinit Logger Log("MusicPlayerTrackBinding");

VANTREL_TYPE(MeshFilterDictionaryBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(MeshFilter))
VANTREL_TYPE(MultiMaterialBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Renderer))
VANTREL_TYPE(MultiMaterialDictionaryBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Renderer))
VANTREL_TYPE(MeshRendererColorBinding, BooleanBinding, FIELD(DefaultColor), FIELD(ColorOnChange), FIELD(MeshReceiver))
VANTREL_TYPE(MusicPlayerTrackBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(MusicPlayer), FIELD(PlayOnChange))
VANTREL_TYPE(MultiSoundClipBinding, PropertyBinding, FIELD(SoundScript), FIELD(DefaultSound), FIELD(Clips))

/// Returns the component that a binding changes, for example a renderer. A template can set this component in a field
/// of the binding, which is passed as `fromTemplate`. If the field is null, this function fills it with the component
/// of the binding's own node.
template <class T>
static const Link<T>& Find(Link<T>& fromTemplate, const Component& binding) {
    if (!fromTemplate) fromTemplate = binding.Node()->Get<T>();
    return fromTemplate;
}

void MeshFilterDictionaryBinding::SetNewValue(const Link<Mesh>& mesh) { Find(MeshFilter, *this)->Mesh = mesh; }
void MultiMaterialBinding::SetNewValue(const Link<Material>& material) { Find(Renderer, *this)->SetMaterial(material); }
void MultiMaterialDictionaryBinding::SetNewValue(const Link<Material>& material) {
    Find(Renderer, *this)->SetMaterial(material);
}
void MeshRendererColorBinding::ApplyNewValue(bool newValue) {
    Find(MeshReceiver, *this)->Material()->SetMainColor(newValue ? ColorOnChange : DefaultColor);
}

/// Makes `track` the first track of the music player.
void MusicPlayerTrackBinding::SetNewValue(const Link<SoundAsset>& track) {
    if (!MusicPlayer) MusicPlayer = Node()->Get<vantrel::MusicPlayer>();
    if (!MusicPlayer) return Log.Error("MusicPlayer is null");
    auto& playlist = MusicPlayer->Playlist;
    if (!playlist) playlist = List<Link<SoundAsset>>::New();
    if (playlist.Count() > 0)
        playlist[0] = track;
    else
        playlist.Add(track);
    if (PlayOnChange) MusicPlayer->TryPlayTrack(0);
}

void MultiSoundClipBinding::OnChange() {
    const int32_t index = PropertiesHelper::GetInt(Found());
    const auto asset = SoundScript ? SoundScript->Asset() : nullptr;
    if (asset && Found() && Clips && Clips.Count() > 0)
        // If the index is invalid or the clip is missing, the default sound is used.
        asset->Clip = index >= 0 && index < Clips.Count() && Clips[index] ? Clips[index] : DefaultSound;
    PropertyBinding::OnChange();
}

}
