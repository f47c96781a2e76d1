#pragma once

#include "view/binding/families/CommandBindings.h"
#include "view/binding/families/TextBinding.h"
#include "view/resources/AwaitedContent.h"
#include "view/resources/SceneLoader.h"
#include "view/widgets/ModuleLoaders.h"

namespace vantrel {

class ButtonPressHsv;

/// Lets a loader show what a property names: of a bundle, or of what comes with the program.
///
///     ModuleLoader: {LoadType: OnDemand}
///     ModuleLoaderBinding: {Path: Skin, AllowLoadLocalResources: true, ResourcesPath: Sector/Buildings/}
class ModuleLoaderBinding : public TextBinding {
    VANTREL_OBJECT(ModuleLoaderBinding)
    /// That of its own node if absent.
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

/// The same for loaders of any kind, which know themselves where to look.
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
/// Only tells the loader what it will load, unless `LoadOnChange`.
class ModuleLoaderMultiBinding : public LoaderMultiBinding {
    VANTREL_OBJECT(ModuleLoaderMultiBinding)
    bool DestroyOldInstance = false;
    bool LoadOnChange = false;

protected:
    void SetNewValue(const String& name) override;
};

/// Loads anew each time.
class ModuleLoaderTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(ModuleLoaderTriggerBinding)
    Link<ModuleLoader> Loader;
    bool DestroyOldInstance = false;

protected:
    void DoAction() override;
};

/// Shows one of several templates. Each is made once, and hidden while another one is shown.
class MultiLoaderBinding : public MultiValueBinding<Link<SceneNode>> {
    VANTREL_OBJECT(MultiLoaderBinding)
protected:
    void SetNewValue(const Link<SceneNode>& chosen) override;

private:
    std::vector<std::pair<Link<SceneNode>, Link<SceneNode>>> _instances;  // by template
};
/// The same with a loader, which makes it anew each time.
class UUIMultiTemplateLoaderBinding : public PropertyBinding {
    VANTREL_OBJECT(UUIMultiTemplateLoaderBinding)
    List<Link<SceneNode>> Targets;
    Link<UUIModuleLoader> Loader;
    /// Puts it here instead of where its template has it.
    bool ResetPosition = false;
    Vector3 Position;

protected:
    void OnChange() override;
};

/// Shows the object of a bundle in a container. A name may stand in a text: "#name#" or "...$...$name$...".
class BundleLoaderBinding : public TextBinding {
    VANTREL_OBJECT(BundleLoaderBinding)
    Link<SceneNode> Container;
    /// Shown until it is there.
    Link<SceneNode> Loader;
    bool DisableObjectLoading = false;

    static String NameIn(const String& text);

protected:
    void ApplyNewValue(const String& text) override;

private:
    void OnLoadObject(const Link<SceneNode>& object);
    AwaitedContent<SceneNode> _awaited;
};

/// Shows the look of something on the map. Looks that are no longer needed go to the pool above.
class UUIMapSkinLoadingBinding : public TextBinding {
    VANTREL_OBJECT(UUIMapSkinLoadingBinding)
    /// Shown until the look is there.
    Link<SceneNode> Stub;
    /// In front of the names of looks that come with the program.
    String ResourcesPath;
    /// Shows on it that it is pressed.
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

/// Gives what it shows another material, with its own picture.
class UUIMapTransferLoadingBinding : public UUIMapSkinLoadingBinding {
    VANTREL_OBJECT(UUIMapTransferLoadingBinding)
    Link<Material> ReplacedMaterial;
    bool UpdateLayer = false;

protected:
    void SetCurrentSkin(const Link<SceneNode>& skin) override;
};

/// Gives a context to the scene that a loader brings in: its first node has a variable data context.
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
