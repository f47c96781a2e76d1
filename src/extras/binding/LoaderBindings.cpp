#include "extras/binding/LoaderBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "extras/widgets/PointerLooks.h"
#include "view/resources/NodeInstantiateExtension.h"

namespace vantrel {

static constinit Logger Log("LoaderBindings");

VANTREL_TYPE(ModuleLoaderBinding, TextBinding,
    FIELD(ModuleLoader), FIELD(AllowLoadLocalResources), FIELD(AllowLoadObject), FIELD(DestroyInstanceOnUnload),
    FIELD(ResourcesPath), FIELD(DefaultObjectName), FIELD(LogLoadingErrors))
VANTREL_TYPE(LoaderBinding, TextBinding, FIELD(Loader))
VANTREL_TYPE(LoaderDictionaryBinding, PropertyBinding,
    FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Loader))
VANTREL_TYPE(LoaderMultiBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex), FIELD(Loader))
VANTREL_TYPE(ModuleLoaderMultiBinding, LoaderMultiBinding, FIELD(DestroyOldInstance), FIELD(LoadOnChange))
VANTREL_TYPE(ModuleLoaderTriggerBinding, TriggerBinding, FIELD(Loader), FIELD(DestroyOldInstance))
VANTREL_TYPE(MultiLoaderBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(UUIMultiTemplateLoaderBinding, PropertyBinding,
    FIELD(Targets), FIELD(Loader), FIELD(ResetPosition), FIELD(Position))
VANTREL_TYPE(UUIMapSkinLoadingBinding, TextBinding, FIELD(Stub), FIELD(ResourcesPath), FIELD(PressHsv))
VANTREL_TYPE(UUIMapTransferLoadingBinding, UUIMapSkinLoadingBinding, FIELD(ReplacedMaterial), FIELD(UpdateLayer))

VANTREL_TYPE(SceneContextBinding, Binding, FIELD(Loader))

void ModuleLoaderBinding::WhenCreated() {
    if (!ModuleLoader) ModuleLoader = Node()->Get<vantrel::ModuleLoader>();
    if (ModuleLoader && ModuleLoader->LoadType != LoadTypes::OnDemand)
        Log.Warn("ModuleLoaderBinding can't use current ModuleLoader! LoadType must be OnDemand!");
}
/// Loads the object with this name from a bundle. If the name is empty, loads `DefaultObjectName`. If no bundle
/// contains the object, loads it from the resources that come with the program, but only if `AllowLoadLocalResources`
/// is true.
void ModuleLoaderBinding::ApplyNewValue(const String& name) {
    const auto objectName = String::IsNullOrEmpty(name) ? DefaultObjectName : name;
    if (!ModuleLoader || String::IsNullOrEmpty(objectName)) return;
    const auto bundles = BundleManager::Current();
    const bool isInBundle = AllowLoadObject && bundles && bundles->CanGetBundleFor<SceneNode>(objectName);
    if (!isInBundle && !AllowLoadLocalResources) {
        if (!ContextUpdating() && LogLoadingErrors) Log.ErrorFormat("Couldn't load object {0}", objectName);
        return;
    }
    ModuleLoader->StopLoadOnDemand();
    ModuleLoader->LoadSource = isInBundle ? LoadSources::RemoteBundle : LoadSources::LocalResource;
    ModuleLoader->ApplyNewAndLoad(isInBundle ? objectName : ResourcesPath + objectName, DestroyInstanceOnUnload);
}

/// Loads the object with this name. If `loader` is null, uses the loader of the binding's node.
static void Load(const Link<BaseLoader>& loader, const Component& binding, const String& name) {
    const auto found = loader ? loader : binding.Node()->Get<BaseLoader>();
    if (!found) return Log.ErrorFormat("Not found LoaderBase: {0}", binding);
    found->Load(name);
}
void LoaderBinding::ApplyNewValue(const String& name) { Load(Loader, *this, name); }
void LoaderDictionaryBinding::SetNewValue(const String& name) { Load(Loader, *this, name); }
void LoaderMultiBinding::SetNewValue(const String& name) { Load(Loader, *this, name); }
/// Sets the name of the object that the loader loads. With `LoadOnChange`, the loader starts at once. Otherwise it uses
/// the name at the next call of its `Load`.
void ModuleLoaderMultiBinding::SetNewValue(const String& name) {
    const auto loader = (Loader ? Loader : Node()->Get<BaseLoader>()).As<ModuleLoader>();
    if (!loader) return;
    loader->BundleObjectName = name;
    if (!LoadOnChange) return;
    // The loader prefers a template to a name, so remove the old template.
    loader->ModuleTemplate = nullptr;
    loader->LoadOnDemand(DestroyOldInstance);
}

void ModuleLoaderTriggerBinding::DoAction() {
    if (!Loader) Loader = Node()->Get<ModuleLoader>();
    if (!Loader) return Log.WarnFormat("Achtung! Loader is null: {0}", *this);
    // The loader prefers a template to a name, so remove the old template.
    if (!String::IsNullOrEmpty(Loader->BundleObjectName)) Loader->ModuleTemplate = nullptr;
    Loader->LoadOnDemand(DestroyOldInstance);
}

/// Shows the chosen template and hides the others. Each one is created when it is chosen for the first time.
void MultiLoaderBinding::SetNewValue(const Link<SceneNode>& chosen) {
    if (!chosen) return;
    const auto templateOf = [](const auto& each) { return each.first; };
    if (std::ranges::find(_instances, chosen, templateOf) == _instances.end())
        _instances.emplace_back(chosen, NodeInstantiateExtension::AddChildWithInit(Node(), *chosen));
    for (const auto& [original, instance] : _instances)
        if (instance) instance->SetActive(original == chosen);
}
/// Creates a copy of one of the templates in `Targets`. The property at `Path` contains the index of this template.
void UUIMultiTemplateLoaderBinding::OnChange() {
    PropertyBinding::OnChange();
    const int32_t index = PropertiesHelper::TryGetIndex(Found()).value_or(0);
    if (!Loader || !Targets || index < 0 || index >= Targets.Count() || !Targets[index]) return;
    Loader->ModuleTemplate = Targets[index];
    Loader->LoadOnDemand(/*destroyInstance=*/true);
    if (ResetPosition && Loader->Instance) Loader->Instance->Transform()->SetLocalPosition(Position);
}

/// Shows another object on the map. SkinOf() converts the value of the property to the name of this object. The
/// previous object goes into a pool, because showing it again later is faster than creating a new one. Without a pool,
/// it is destroyed.
void UUIMapSkinLoadingBinding::ApplyNewValue(const String& value) {
    const auto name = String::IsNullOrEmpty(value) ? value : SkinOf(value);
    if (String::IsNullOrEmpty(name) || (name == _name && _shown)) return;
    const auto pool = Node()->GetInParents<InstantiatedTemplatesPool>(/*alsoInactive=*/true);
    if (pool)
        pool->Park(_name, _shown);
    else if (_shown)
        _shown->Destroy();
    _shown = nullptr;
    _name = name;
    _awaited.Forget();  // stop loading the previous object
    // If the pool contains a hidden object with this name, show it again.
    if (const auto parked = pool ? pool->Take(name) : nullptr) {
        parked->SetParent(Node(), /*keepWorldPlacement=*/false);
        parked->SetActive(true);
        // The object has a new parent, so its bindings must look for their contexts again.
        for (const auto& binding : parked->GetAllBelow<BaseBinding>(/*alsoInactive=*/true)) binding->UpdateContext();
        return Show(parked);
    }
    if (Stub) Stub->SetActive(true);
    const BundleManager::LoadedAction<SceneNode> onLoaded(this, &UUIMapSkinLoadingBinding::OnLoaded);
    // Search bundles for `name` first, and then the resources of the program.
    const bool isFound = _awaited.Ask({name, ResourcesPath + name}, /*isUrgent=*/false, onLoaded);
    if (!isFound && !ContextUpdating())
        Log.ErrorFormat("Couldn't load object {0}", name);
}
void UUIMapSkinLoadingBinding::OnLoaded(const Link<SceneNode>& skin) {
    Show(NodeInstantiateExtension::AddChildWithInit(Node(), *skin));
}
void UUIMapSkinLoadingBinding::Show(const Link<SceneNode>& skin) {
    _shown = skin;
    skin->Transform()->SetLocalPosition({});
    if (Stub) Stub->SetActive(false);
    // `PressHsv` changes the colours of its `Target` while the player presses it, so the new object becomes the target.
    if (const auto look = PressHsv ? skin->Get<StateController>() : nullptr) PressHsv->Target = look;
    SetCurrentSkin(skin);
}

/// Draws the parts of the loaded object with copies of `ReplacedMaterial`, but keeps their textures. Changes nothing if
/// `ReplacedMaterial` is null.
void UUIMapTransferLoadingBinding::SetCurrentSkin(const Link<SceneNode>& skin) {
    for (const auto& renderer : skin->GetAllBelow<Renderer>(/*alsoInactive=*/true)) {
        // GetAllBelow() also returns a renderer on `skin` itself. Skip it, because only the nodes below `skin` get the
        // new material.
        if (renderer->Node() == skin || !ReplacedMaterial) continue;
        if (UpdateLayer) renderer->Node()->SetLayer(Node()->Layer());
        const auto material = ReplacedMaterial->Copy();
        if (const auto oldMaterial = renderer->SharedMaterial()) material->SetMainTexture(oldMaterial->MainTexture());
        renderer->SetMaterial(material);
    }
}

void SceneContextBinding::WhenCreated() {
    if (!Loader) return Log.Error("SceneContextBinding: Loader is NULL");
    Loader->SceneIsDirty.Subscribe(_onScene);
}
void SceneContextBinding::WhenDestroyed() {
    BaseBinding::WhenDestroyed();
    if (Loader) Loader->SceneIsDirty.Unsubscribe(_onScene);
}
/// Passes the context at `Path` to the first root node of the loaded scene. Does nothing if there is no such context or
/// node.
void SceneContextBinding::HandOver() {
    const auto roots = Loader ? Loader->SceneRoots() : nullptr;
    const auto start = GetContext(Path);
    const auto context = start ? start->FindInnerContext(Path.Steps(), this) : nullptr;
    const auto holder = context && !roots.IsNullOrEmpty() ? roots[0]->Get<VariableDataContext>() : nullptr;
    if (holder) holder->SetContext(context);
}

}
