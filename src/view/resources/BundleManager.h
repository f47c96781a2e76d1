#pragma once

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "core/routines/Routine.h"
#include "engine/scenes/LoadedScene.h"
#include "model/config/manifest/Bundle.h"
#include "viewmodel/resources/IBundleManager.h"

namespace vantrel {

class BundleDownload;
class Manifest;

/// Downloads the bundles from the server's manifest one by one and gives access to the objects in them:
///
///     BundleManager::Current()->GetOrWait<Sprite>("HeroPortrait", /*isUrgent=*/false, {this, &Portrait::Show});
///
/// The type of the object is `Sprite`, `Texture`, `SceneNode` for a template or `LoadedScene` for a scene. For a scene,
/// the callback gets null, because the manager only loads its bundle. `SceneLoadManager` can then open the scene. To
/// stop waiting for an object, pass its callbacks to `UnsubscribeLoading`.
class BundleManager : public Implements<Object, IBundleManager> {
public:
    template <class T>
    using LoadedAction = Action<const Link<T>&>;
    using ErrorAction = Action<const String&>;

    BundleManager();
    ~BundleManager() override;
    /// Returns null if there is no bundle manager.
    static Ref<BundleManager> Current();

    /// Returns true if a bundle contains an object with this name and the type `T`.
    template <class T>
    bool CanGetBundleFor(const String& name) const {
        return static_cast<bool>(Find<T>(name));
    }
    template <class T>
    bool IsResourceLoaded(const String& name) const {
        const auto content = Find<T>(name);
        return content && content->IsLoaded();
    }
    /// Calls `onLoaded` with the object. If the object isn't loaded yet, loads its bundle first. `isUrgent` puts this
    /// bundle before others. If no bundle contains the object, only logs an error.
    ///
    /// If loading fails, calls `onError` with the name of the object. `onLoaded` keeps waiting, because the next call
    /// of `Load` tries again.
    template <class T>
    void GetOrWait(const String& name, bool isUrgent, const LoadedAction<T>& onLoaded,
                   const ErrorAction& onError = nullptr) {
        const auto content = Find<T>(name);
        if (!content) return LogUnknown(name);
        if (content->IsLoaded()) return onLoaded.SafeInvoke(content->Loaded);
        if (onLoaded) content->OnLoaded.Subscribe(onLoaded);
        if (onError) content->OnError.Subscribe(onError);
        Request(*content, isUrgent);
    }
    template <class T>
    void UnsubscribeLoading(const String& name, const LoadedAction<T>& onLoaded, const ErrorAction& onError = nullptr) {
        const auto content = Find<T>(name);
        if (!content) return;
        content->OnLoaded.Unsubscribe(onLoaded);
        content->OnError.Unsubscribe(onError);
    }

    /// The address of the bundle that is being downloaded. Null if there is none.
    String CurrentLoadingBundle() const;
    /// Returns how much of the bundle `CurrentLoadingBundle` is downloaded, in percent.
    int32_t CurrentProgress() const;

    const EventNoExcept<>& RequiredDownloadingStarted() const override { return _requiredDownloadingStarted; }
    const EventNoExcept<const ExceptionRef&>& RequiredLoaded() const override { return _requiredLoaded; }
    float Progress() const override { return _progress; }
    void Initialize() override;
    void Uninitialize() override;
    void SetLocale(const Culture& culture) override;
    void Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) override;

    /// Developers can set this to play without bundles.
    bool DisableBundlesLoad = false;

private:
    class Item;

    /// An object in a bundle and the callbacks that wait for it.
    struct Content : Object {
        Ref<Item> Source;
        String Name;
        EventNoExcept<const String&> OnError{"BundleManager.OnError"};

        virtual bool IsLoaded() const = 0;
        virtual bool IsRequested() const = 0;
        /// Stores the loaded object. Ignores an object that has the right name but the wrong type.
        virtual void Store(const Link<Object>& object) = 0;
        virtual void ReportLoaded() = 0;
        void ReportError() { std::exchange(OnError, EventNoExcept<const String&>(OnError.Tag())).Dispatch(Name); }
    };
    template <class T>
    struct ContentOf final : Content {
        Link<T> Loaded;
        EventNoExcept<const Link<T>&> OnLoaded{"BundleManager.OnLoaded"};

        bool IsLoaded() const override {
            if constexpr (std::is_same_v<T, LoadedScene>)
                return AreObjectsLoaded(*Source);
            else
                return static_cast<bool>(Loaded);
        }
        bool IsRequested() const override { return !OnLoaded.Handlers()->IsEmpty(); }
        void Store(const Link<Object>& object) override {
            if (const auto taken = object.As<T>()) Loaded = taken;
        }
        void ReportLoaded() override {
            OnError = EventNoExcept<const String&>(OnError.Tag());
            std::exchange(OnLoaded, EventNoExcept<const Link<T>&>(OnLoaded.Tag())).Dispatch(Loaded);
        }
    };

    template <class T>
    Ref<ContentOf<T>> Find(const String& name) const {
        return FindContent(name).template As<ContentOf<T>>();
    }
    Ref<Content> FindContent(const String& name) const;
    static Ref<Content> MakeContent(Asset::Types type);
    static bool AreObjectsLoaded(const Item& item);
    void LogUnknown(const String& name) const;
    void Request(Content& content, bool isUrgent);
    List<Ref<Content>> ContentsOf(const Item& item) const;

    bool Enqueue(const Ref<Item>& item, bool isUrgent = false);
    List<Ref<Item>> EnqueueAll(const List<String>& names, std::string_view missing);
    void StartQueue();
    Routine LoadQueue();
    Ref<Item> TakeNext();
    void FinishDownload(const Ref<Item>& item);
    void FinishRequired();
    void UpdateProgress();
    void Retry(const Ref<Item>& item, const String& error);
    void Fail(const Ref<Item>& item);
    List<Ref<Item>> WithParents(const Ref<Item>& item) const;
    void OpenComplete();
    void LoadObjects(const Ref<Item>& item);
    void StoreObjects(const Ref<Item>& item);
    void ObjectsLoaded(const Ref<Item>& item);

    const EventNoExcept<> _requiredDownloadingStarted{"BundleManager.RequiredDownloadingStarted"};
    const EventNoExcept<const ExceptionRef&> _requiredLoaded{"BundleManager.RequiredLoaded"};

    bool _isInitialized = false;
    Ref<Manifest> _manifest;
    String _locale;
    Dictionary<String, Ref<Item>> _items;        // by bundle name
    Dictionary<String, Ref<Content>> _contents;  // by name in lower case

    List<Ref<Item>> _queue;  // usually the last one is downloaded next
    Ref<Item> _processing;   // being downloaded or waiting for the next attempt; no longer in `_queue`
    Ref<BundleDownload> _download;
    Routine _routine;

    List<Ref<Item>> _required;  // null if nobody waits for them
    bool _loadsOptional = false;
    GlobalEventGameLoadingProgress _stage{};
    float _progress = 0;
};

}
