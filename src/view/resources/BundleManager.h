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

/// Downloads the bundles of the server's manifest, one at a time, and hands out what is in them:
///
///     BundleManager::Current()->GetOrWait<Sprite>("HeroPortrait", false, {this, &Portrait::Show});
///
/// The classes are `SceneNode` for templates, `Texture`, `Sprite`, and `LoadedScene` for scenes: these come as an
/// absent link, and can be loaded by name from then on. Whoever doesn't wait any more says so by `UnsubscribeLoading`,
/// with the same callbacks.
class BundleManager : public Implements<Object, IBundleManager> {
public:
    template <class T>
    using LoadedAction = Action<const Link<T>&>;
    using ErrorAction = Action<const String&>;

    BundleManager();
    ~BundleManager() override;
    /// Absent when there is none.
    static Ref<BundleManager> Current();

    /// Whether some bundle has such an object.
    template <class T>
    bool CanGetBundleFor(const String& name) const {
        return static_cast<bool>(Find<T>(name));
    }
    template <class T>
    bool IsResourceLoaded(const String& name) const {
        const auto content = Find<T>(name);
        return content && content->IsLoaded();
    }
    /// Calls back at once if the object is there. Otherwise its bundle is loaded; with `rise`, before the others.
    /// `onError` gets the name when the object can't be had; who waits goes on doing so, as another `Load` tries again.
    template <class T>
    void GetOrWait(const String& name, bool rise, const LoadedAction<T>& onLoaded,
                   const ErrorAction& onError = nullptr) {
        const auto content = Find<T>(name);
        if (!content) return LogUnknown(name);
        if (content->IsLoaded()) return onLoaded.SafeInvoke(content->Loaded);
        if (onLoaded) content->OnLoaded.Subscribe(onLoaded);
        if (onError) content->OnError.Subscribe(onError);
        Request(*content, rise);
    }
    template <class T>
    void UnsubscribeLoading(const String& name, const LoadedAction<T>& onLoaded, const ErrorAction& onError = nullptr) {
        const auto content = Find<T>(name);
        if (!content) return;
        content->OnLoaded.Unsubscribe(onLoaded);
        content->OnError.Unsubscribe(onError);
    }

    /// The address of what is being downloaded; absent when nothing is.
    String CurrentLoadingBundle() const;
    /// In percent.
    int32_t CurrentProgress() const;

    const EventNoExcept<>& RequiredDownloadingStarted() const override { return _requiredDownloadingStarted; }
    const EventNoExcept<const ExceptionRef&>& RequiredLoaded() const override { return _requiredLoaded; }
    float Progress() const override { return _progress; }
    void Initialize() override;
    void Uninitialize() override;
    void SetLocale(const Culture& culture) override;
    void Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) override;

    /// For developers: nothing is loaded, and nobody has to wait for it.
    bool DisableBundlesLoad = false;

private:
    class Item;

    /// A thing in a bundle, and who waits for it.
    struct Content : Object {
        Ref<Item> Source;
        String Name;
        EventNoExcept<const String&> OnError{"BundleManager.OnError"};

        virtual bool IsLoaded() const = 0;
        virtual bool IsAwaited() const = 0;
        /// It may be of another kind with the same name.
        virtual void Take(const Link<Object>& object) = 0;
        virtual void TellLoaded() = 0;
        void TellError() { std::exchange(OnError, EventNoExcept<const String&>(OnError.Tag())).Dispatch(Name); }
    };
    template <class T>
    struct ContentOf final : Content {
        Link<T> Loaded;
        EventNoExcept<const Link<T>&> OnLoaded{"BundleManager.OnLoaded"};

        bool IsLoaded() const override {
            if constexpr (std::is_same_v<T, LoadedScene>)
                return IsOpen(*Source);
            else
                return static_cast<bool>(Loaded);
        }
        bool IsAwaited() const override { return !OnLoaded.Handlers()->IsEmpty(); }
        void Take(const Link<Object>& object) override {
            if (const auto taken = object.As<T>()) Loaded = taken;
        }
        void TellLoaded() override {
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
    static bool IsOpen(const Item& item);
    void LogUnknown(const String& name) const;
    void Request(Content& content, bool rise);
    List<Ref<Content>> ContentsOf(const Item& item) const;

    bool Enqueue(const Ref<Item>& item, bool rise);
    List<Ref<Item>> EnqueueAll(const List<String>& names, std::string_view missing);
    void StartQueue();
    Routine LoadQueue();
    Ref<Item> TakeNext();
    void FinishDownload(const Ref<Item>& item);
    void FinishRequired();
    void UpdateProgress();
    void Retry(const Ref<Item>& item, const String& error);
    void Fail(const Ref<Item>& item);
    void OpenComplete();
    void LoadObjects(const Ref<Item>& item);
    void ObjectsLoaded(const Ref<Item>& item);

    const EventNoExcept<> _requiredDownloadingStarted{"BundleManager.RequiredDownloadingStarted"};
    const EventNoExcept<const ExceptionRef&> _requiredLoaded{"BundleManager.RequiredLoaded"};

    bool _isInitialized = false;
    Ref<Manifest> _manifest;
    String _locale;
    Dictionary<String, Ref<Item>> _items;        // by the bundle's name
    Dictionary<String, Ref<Content>> _contents;  // by name in lower case

    List<Ref<Item>> _queue;  // mostly served from its end
    Ref<Item> _processing;   // left the queue, and is being downloaded or waits for its next attempt
    Ref<BundleDownload> _download;
    Routine _routine;

    List<Ref<Item>> _required;  // absent when nobody waits for them
    bool _loadsExtra = false;
    GlobalEventGameLoadingProgress _stage{};
    float _progress = 0;
};

}
