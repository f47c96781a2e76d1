#pragma once

#include "extras/resources/SceneLoader.h"
#include "extras/widgets/ModuleLoaders.h"
#include "view/binding/CommandBindings.h"
#include "view/binding/TextBindings.h"
#include "view/resources/AwaitedContent.h"

namespace vantrel {

class ButtonPressHsv;

/// Loads and shows a template. The property at `Path` contains the name of the template. The template can be in a
/// bundle, or in the resources that come with the program.
///
///     ModuleLoader: {LoadType: OnDemand}
///     ModuleLoaderBinding: {Path: Skin, AllowLoadLocalResources: true, ResourcesPath: Sector/Buildings/}
class ModuleLoaderBinding : public TextBinding {
    VANTREL_OBJECT(ModuleLoaderBinding)
    /// If null, the binding uses the loader of its own node.
    Link<vantrel::ModuleLoader> ModuleLoader;
    bool AllowLoadLocalResources = false;
    bool AllowLoadObject = true;
    bool DestroyInstanceOnUnload = false;
    String ResourcesPath;
    String DefaultObjectName;
    bool LogLoadingErrors = true;

protected:
    void ApplyNewValue(const String& name) override;
    void WhenCreated() override;
};

/// Makes a loader load an object. The property at `Path` contains the name of the object. The loader can be of any
/// type.
class LoaderBinding : public TextBinding {
    VANTREL_OBJECT(LoaderBinding)
    Link<BaseLoader> Loader;

protected:
    void ApplyNewValue(const String& name) override;
};
class LoaderDictionaryBinding : public DictionaryBinding<int32_t, String> {
    VANTREL_OBJECT(LoaderDictionaryBinding)
    Link<BaseLoader> Loader;

protected:
    void SetNewValue(const String& name) override;
};
class LoaderMultiBinding : public MultiValueBinding<String> {
    VANTREL_OBJECT(LoaderMultiBinding)
    Link<BaseLoader> Loader;

protected:
    void SetNewValue(const String& name) override;
    bool IgnoreOutOfRange() const override { return true; }
};
/// Sets the name of the object that a `ModuleLoader` loads. If `LoadOnChange` is true, the loader starts at once.
/// Otherwise it uses the name at the next call of its `Load`.
class ModuleLoaderMultiBinding : public LoaderMultiBinding {
    VANTREL_OBJECT(ModuleLoaderMultiBinding)
    bool DestroyOldInstance = false;
    bool LoadOnChange = false;

protected:
    void SetNewValue(const String& name) override;
};

/// Makes a loader load its content again each time the property changes.
class ModuleLoaderTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(ModuleLoaderTriggerBinding)
    Link<ModuleLoader> Loader;
    bool DestroyOldInstance = false;

protected:
    void DoAction() override;
};

/// Shows one of several templates. Creates each copy only once and hides it while another one is shown.
class MultiLoaderBinding : public MultiValueBinding<Link<SceneNode>> {
    VANTREL_OBJECT(MultiLoaderBinding)
protected:
    void SetNewValue(const Link<SceneNode>& chosen) override;

private:
    std::vector<std::pair<Link<SceneNode>, Link<SceneNode>>> _instances;  // pairs of a template and its copy
};
/// Shows one of several templates with a loader. The loader creates a new copy each time.
class UUIMultiTemplateLoaderBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIMultiTemplateLoaderBinding)
    List<Link<SceneNode>> Targets;
    Link<UUIModuleLoader> Loader;
    /// If true, the copy is moved to `Position`.
    bool ResetPosition = false;
    Vector3 Position;

protected:
    void OnChange() override;
};

/// Shows an object on the map. The property at `Path` contains the name of its template. Objects that are no longer
/// needed are kept in the `InstantiatedTemplatesPool` of a parent node, because creating them again would take long.
class UUIMapSkinLoadingBinding : public TextBinding {
    VANTREL_OBJECT(UUIMapSkinLoadingBinding)
    /// A node that is shown until the object is loaded.
    Link<SceneNode> Stub;
    /// The folder of the templates that come with the program.
    String ResourcesPath;
    /// Changes the colours of the object while it is pressed.
    Link<ButtonPressHsv> PressHsv;

protected:
    void ApplyNewValue(const String& name) override;
    bool ApplyFormatForEmptyStrings() const override { return false; }
    virtual String SkinOf(const String& value) const { return value; }
    virtual void SetCurrentSkin(const Link<SceneNode>&) {}

private:
    void OnLoaded(const Link<SceneNode>& skin);
    void Show(const Link<SceneNode>& skin);

    AwaitedContent<SceneNode> _awaited;
    String _name;
    Link<SceneNode> _shown;
};

/// Shows an object on the map, but draws it with `ReplacedMaterial` instead of its own materials. Its textures stay the
/// same.
class UUIMapTransferLoadingBinding : public UUIMapSkinLoadingBinding {
    VANTREL_OBJECT(UUIMapTransferLoadingBinding)
    Link<Material> ReplacedMaterial;
    bool UpdateLayer = false;

protected:
    void SetCurrentSkin(const Link<SceneNode>& skin) override;
};

/// Passes a context to the scene that a loader loads. The first root node of the scene must have a
/// `VariableDataContext`.
class SceneContextBinding : public Binding {
    VANTREL_OBJECT(SceneContextBinding)
    Link<SceneLoader> Loader;

protected:
    void Bind() override { HandOver(); }
    void WhenCreated() override;
    void WhenDestroyed() override;

private:
    void HandOver();
    void OnScene(const List<Link<SceneNode>>&) { HandOver(); }
    const Action<const List<Link<SceneNode>>&> _onScene{this, &SceneContextBinding::OnScene};
};

}
