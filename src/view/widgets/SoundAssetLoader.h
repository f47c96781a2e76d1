#pragma once

// The game doesn't use this class.

#include "view/fx/Sounds.h"
#include "view/resources/BaseLoader.h"

namespace vantrel {

/// Loads a sound from a bundle and stores it in the component `PlaySound`. This component plays the sound, for example
/// after a tap. `BundleObjectName` is the name of a template with a `SoundAsset`.
class SoundAssetLoader : public BaseLoader {
    VANTREL_OBJECT(SoundAssetLoader)
    Link<vantrel::PlaySound> PlaySound;

    using BaseLoader::Load;
    void Load() override { TryLoadBundle(); }
    void Unload(bool) override { _sound = nullptr; }
    bool IsLoaded() const override { return static_cast<bool>(_sound); }

protected:
    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;

private:
    void OnLoaded(const Link<SceneNode>& sound);

    Link<SceneNode> _sound;
};

}
