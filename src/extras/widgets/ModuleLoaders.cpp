#include "extras/widgets/ModuleLoaders.h"

#include "base/GetOrCreate.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/layout/Axis.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "extras/resources/ContentRecords.h"
#include "view/binding/BaseBinding.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

static constinit Logger Log("ModuleLoaders");

VANTREL_TYPE(TrophiesMapper, EngineAsset, FIELD(Map))
VANTREL_TYPE(UUITrophyModuleLoader, ModuleLoader, FIELD(AppearanceType))
VANTREL_TYPE(NotificationModuleLoader, ModuleLoader)
VANTREL_TYPE(UUIModuleLoader, ModuleLoader, FIELD(UpdateSize), FIELD(PreserveModuleRatio))
VANTREL_TYPE(InstantiatedTemplatesPool, Component, FIELD(TemplatesHolder))
VANTREL_TYPE(SoundAssetLoader, BaseLoader, FIELD(PlaySound))

Link<SceneNode> TrophiesMapper::GetByType(const String& trophyType, TrophyAppearanceType appearance) const {
    const auto templates = Map ? Map.GetValueOrDefault(trophyType) : nullptr;
    return templates ? templates.GetValueOrDefault(appearance) : nullptr;
}

void UUITrophyModuleLoader::Load() {
    const auto found = TrophiesMapper::Instance()->GetByType(BundleObjectName, AppearanceType);
    if (!found)
        return Log.ErrorFormat("UUITrophyModuleLoader. Can't load a template for {0}, {1}", BundleObjectName,
                               AppearanceType);
    AddModule(found);
}

void NotificationModuleLoader::Load() {
    if (String::IsNullOrEmpty(BundleObjectName)) return;
    const auto found = NotificationsMapper::Instance()->GetByType(BundleObjectName);
    if (!found) return Log.WarnFormat("NotificationModuleLoader. Can't load a template for {0}", BundleObjectName);
    AddModule(found);
}

/// If `UpdateSize` is true, gives the loaded object the size of this node. With `PreserveModuleRatio`, an image then
/// isn't stretched.
void UUIModuleLoader::OnLoaded(const Link<SceneNode>& instance) {
    ModuleLoader::OnLoaded(instance);
    const auto* own = RectTransform::Of(Node().Get());
    auto* rect = RectTransform::Of(instance.Get());
    if (!UpdateSize || !own || !rect) return;
    if (const auto image = PreserveModuleRatio ? instance->Get<Image>() : nullptr) image->SetKeepsAspect(true);
    rect->SetSize(HorizontalAxis, own->Width());
    rect->SetSize(VerticalAxis, own->Height());
    rect->SetLocalPosition({});
}

/// Hides a view that isn't needed now, and keeps it in the pool. `Take` with the same key returns the view again, which
/// is faster than creating a new one.
void InstantiatedTemplatesPool::Park(const String& key, const Link<SceneNode>& view) {
    if (!view) return;
    // The view still shows the data of its old context. Disconnect it from this context, so that it doesn't change
    // while it is hidden.
    for (const auto& binding : view->GetAllBelow<BaseBinding>(/*alsoInactive=*/true)) binding->ClearBinding();
    view->SetActive(false);
    view->SetParent(TemplatesHolder ? TemplatesHolder : Node(), /*keepWorldPlacement=*/false);
    GetOrCreate(_parked, key).Add(view);
}

Link<SceneNode> InstantiatedTemplatesPool::Take(const String& key) {
    auto parked = _parked.GetValueOrDefault(key);
    while (parked && parked.Count() > 0) {
        const auto view = parked.Last();
        parked.RemoveAt(parked.Count() - 1);
        // The view may have been destroyed while it was hidden.
        if (view) return view;
    }
    return nullptr;
}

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
    _sound = sound;
    if (PlaySound) PlaySound->SoundAssets = List<Link<SoundAsset>>{sound->Get<SoundAsset>()};
}

}
