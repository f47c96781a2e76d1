/*
 * Fetches a node from a bundle and hands its `SoundAsset` to `PlaySound`. The base loader checks,
 * requests and cancels through the overrides here, and the bundle manager delivers the node to
 * `OnLoaded`.
 */
#include "view/widgets/SoundAssetLoader.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

VANTREL_TYPE(SoundAssetLoader, BaseLoader, "Assets.Core.Views.Loaders.SoundAssetLoader", FIELD(PlaySound))

bool SoundAssetLoader::CanGetBundleForObject(const String& name) const {
    return BundleManager::Current()->CanGetBundleFor<SceneNode>(name);
}
void SoundAssetLoader::GetOrWaitObject(const String& name) {
    BundleManager::Current()->GetOrWait<SceneNode>(name, RiseLoadPriority, {this, &SoundAssetLoader::OnLoaded});
}
void SoundAssetLoader::UnsubscribeLoadingObject(const String& name) {
    BundleManager::Current()->UnsubscribeLoading<SceneNode>(name, {this, &SoundAssetLoader::OnLoaded});
}

void SoundAssetLoader::OnLoaded(const Link<SceneNode>& sound) {
    BundleArrived();
    // `IsLoaded` depends on this link alone, so it is set even without a `PlaySound`.
    _sound = sound;
    if (PlaySound) PlaySound->SoundAssets = List<Link<SoundAsset>>{sound->Get<SoundAsset>()};
}

}
