#include "view/resources/BundleManager.h"

#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/MainThread.h"
#include "core/StaticEvent.h"
#include "core/TimeCore.h"
#include "core/routines/RoutineLauncher.h"
#include "engine/graphics/Sprite.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/BundleCache.h"
#include "model/config/manifest/VersionedManifest.h"
#include "services/settings/BundleSettings.h"
#include "services/settings/SettingsManager.h"
#include "system/WebException.h"

namespace vantrel {

static constinit Logger Log("BundleManager");

static constinit BundleManager* current = nullptr;

static BundleAddress AddressOf(const Manifest& manifest, const String& name, int32_t version) {
    return {Format("{0}/{1}/{2}.{3}.zip", manifest.BundlesUrl, version, name, manifest.UrlSuffix), version};
}

static String VariantName(const Bundle& bundle, const LocaleInfo& variant) {
    return String::Concat({bundle.Name, "_", variant.Locale});
}

/// Adds the address of a bundle to `addresses`. If the bundle has language variants, adds the address of each variant.
static void AddAddresses(const Manifest& manifest, const Bundle& bundle, List<BundleAddress>& addresses) {
    if (!bundle.IsLocalized()) return addresses.Add(AddressOf(manifest, bundle.Name, bundle.Version));
    for (const auto& variant : bundle.Locales)
        addresses.Add(AddressOf(manifest, VariantName(bundle, *variant), variant->Version));
}

/// A bundle of the manifest. Remembers how far the bundle has been downloaded and loaded.
class BundleManager::Item final : public Object {
public:
    enum class State : uint8_t {
        Idle,
        Queued,    // queued or being downloaded
        Waiting,   // downloaded, but a bundle that it needs is still missing
        Open,      // complete, but nobody has requested an object from it yet
        Loading,   // its objects are being loaded
        Loaded,
        Failed
    };

    explicit Item(const Ref<vantrel::Bundle>& bundle) : Bundle(bundle) {}

    const Ref<const vantrel::Bundle> Bundle;
    State Progress = State::Idle;
    int32_t Attempts = 0;  // the number of failed downloads

    // If the bundle has a variant for each language, these fields describe the variant for the player's language.
    String Name;
    BundleAddress Address;
    bool IsStored = false;

    Ref<ContentBundle> Opened;
    Ref<BundleObjects> Load;
    List<Ref<Object>> Objects;  // keeps the objects in memory

    /// Sets `Name`, `Address` and `IsStored`. If the bundle has a variant for each language, uses the one for `locale`.
    void Locate(const Manifest& manifest, const String& locale) {
        const auto isForLocale = [&](const Ref<LocaleInfo>& info) {
            return String::EqualsIgnoreCase(info->Locale, locale);
        };
        const auto variant = Bundle->IsLocalized() ? Bundle->Locales.FirstOrDefault(isForLocale) : nullptr;
        Name = variant ? VariantName(*Bundle, *variant) : Bundle->Name;
        Address = AddressOf(manifest, Name, variant ? variant->Version : Bundle->Version);
        IsStored = BundleCache::IsCached(Address);
    }
    bool Needs(const String& name) const { return Bundle->ParentBundles && Bundle->ParentBundles.Contains(name); }
    bool IsOnItsWay() const noexcept { return Progress == State::Queued || Progress == State::Waiting; }
};

BundleManager::BundleManager() { current = this; }

BundleManager::~BundleManager() {
    RoutineLauncher::Stop(_routine);
    if (current == this) current = nullptr;
}

Ref<BundleManager> BundleManager::Current() { return current; }

/// Reads from the manifest which bundles exist and which objects they contain. Deletes stored bundles that are
/// outdated.
void BundleManager::Initialize() {
    MainThread::CheckCurrent();
    if (_isInitialized) return Log.Error("[BM]: Already initialized");
    _isInitialized = true;
    const auto settings = AppModel::Settings().Bundles();
    _manifest = settings ? settings->Manifest : nullptr;
    if (!_manifest) return Log.Warn("[BM]: Bundle Manifest: <none>");

    _items = Dictionary<String, Ref<Item>>::New();
    _contents = Dictionary<String, Ref<Content>>::New();
    _queue = List<Ref<Item>>::New();
    if (!_manifest->Bundles) return Log.Warn("[BM]: Failed to create BundlesCache! No bundles in manifest found!");
    auto currentFiles = List<BundleAddress>::New();
    for (const auto& bundle : _manifest->Bundles) {
        AddAddresses(*_manifest, *bundle, currentFiles);
        const auto item = New<Item>(bundle);
        if (!_items.TryAdd(bundle->Name, item) || !bundle->Assets) continue;
        for (const auto& asset : bundle->Assets) {
            const auto content = MakeContent(asset->Type);
            content->Source = item;
            content->Name = asset->Name;
            if (!_contents.TryAdd(asset->Name.ToLower(), content))
                Log.ErrorFormat("[BM]: Manifest already contains object with same name [BundleName: {0}, ObjectName: "
                                "{1}, ObjectType: {2}]",
                                bundle->Name, asset->Name, asset->Type);
        }
    }
    Guarded(Log, "Old bundles can't be deleted", [&] { BundleCache::KeepOnly(currentFiles); });
    Log.InfoFormat("[BM]: Bundle Manifest: root '{0}', suffix '{1}'", HideQueryValues(_manifest->BundlesUrl),
                   _manifest->UrlSuffix);
    Log.InfoFormat("[BM]: BundleManager: Total bundles = {0}, required bundles = {1}, optional bundles = {2}",
                   _items.Count(), _manifest->RequiredBundles ? _manifest->RequiredBundles.Count() : 0,
                   _manifest->OptionalBundles ? _manifest->OptionalBundles.Count() : 0);
}

/// Stops all downloads and closes all bundles, for example before a new login.
void BundleManager::Uninitialize() {
    MainThread::CheckCurrent();
    if (!_isInitialized) return;
    _isInitialized = false;
    RoutineLauncher::Stop(_routine);
    _routine = Routine();
    if (const auto download = std::exchange(_download, nullptr)) download->Dispose();
    if (const auto items = std::exchange(_items, nullptr))
        for (const auto& item : items.Values())
            if (item->Opened) item->Opened->Unload(/*withObjects=*/true);
    _contents = nullptr;
    _queue = nullptr;
    _processing = nullptr;
    _required = nullptr;
    _manifest = nullptr;
    _locale = nullptr;
    _loadsOptional = false;
    _progress = 0;
}

void BundleManager::SetLocale(const Culture& culture) { _locale = culture.Language; }

/// Creates the object that stores loaded content of this type.
Ref<BundleManager::Content> BundleManager::MakeContent(Asset::Types type) {
    switch (type) {
    case Asset::Types::Texture: return New<ContentOf<Texture>>();
    case Asset::Types::Scene: return New<ContentOf<LoadedScene>>();
    case Asset::Types::Sprite: return New<ContentOf<Sprite>>();
    default: return New<ContentOf<SceneNode>>();
    }
}

Ref<BundleManager::Content> BundleManager::FindContent(const String& name) const {
    if (!_contents || name.IsNull()) return nullptr;
    const auto* content = _contents.Find(name.ToLower());
    return content ? *content : nullptr;
}

bool BundleManager::AreObjectsLoaded(const Item& item) { return item.Progress == Item::State::Loaded; }

/// Returns the `Content` of each asset that is loaded from this bundle.
List<Ref<BundleManager::Content>> BundleManager::ContentsOf(const Item& item) const {
    auto contents = List<Ref<Content>>::New();
    if (!item.Bundle->Assets) return contents;
    for (const auto& asset : item.Bundle->Assets)
        // If several bundles contain an asset with the same name, it is loaded only from the first of them.
        if (const auto content = FindContent(asset->Name); content->Source.Get() == &item) contents.Add(content);
    return contents;
}

void BundleManager::LogUnknown(const String& name) const {
    Log.ErrorFormat(_manifest ? "[BM]: Can't resolve bundle by object name.\nObject name: '{0}'"
                              : "[BM]: Object cannot be loaded because manifest has not been set yet.\nObject name: "
                                "'{0}'",
                    name);
}

/// Loads an object for the callbacks that wait for it. Downloads its bundle first if necessary.
void BundleManager::Request(Content& content, bool isUrgent) {
    const Ref keepAlive(&content);
    const auto item = content.Source;
    using enum Item::State;
    // This function is only called if the object isn't loaded. Report an error if the bundle has failed. Also report
    // one if all objects of the bundle are loaded, because this object isn't among them.
    if (item->Progress == Failed || item->Progress == Loaded) {
        Log.Warn("[BM]: Couldn't load object for " + content.Name);
        content.ReportError();
    } else if (item->Progress != Idle && item->Progress != Queued) {
        // The bundle is already downloaded, so load its objects. If it still waits for another bundle that it needs,
        // LoadObjects() does nothing, and OpenComplete() loads the objects later.
        LoadObjects(item);
    } else if (item->Bundle->IsLocalized() && !item->Bundle->LocaleExists(_locale)) {
        // The bundle doesn't exist in the player's language.
        content.ReportError();
    } else if (Enqueue(item, isUrgent)) {
        StartQueue();
    } else {
        Log.ErrorFormat("[BM]: Failed to enqueue bundle: {0}", item->Bundle->Name);
    }
}

/// Begins to download the bundles that the game needs to start. With `loadExtraBundles`, downloads the optional bundles
/// after them. Raises the event `stage` now and whenever the progress changes, so that the loading screen shows it.
void BundleManager::Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) {
    _stage = stage;
    StaticEvent::DispatchEnqueue(stage);
    if (!_manifest) return Log.Error("[BM]: There is no manifest to load bundles of");
    _loadsOptional = loadExtraBundles;

    // Empty the queue. The bundles that are still needed are added again below. Failed bundles get new attempts.
    _queue.Clear();
    for (const auto& item : _items.Values()) {
        const bool wasInQueue = item->Progress == Item::State::Queued && item != _processing;
        if (!wasInQueue && item->Progress != Item::State::Failed) continue;
        item->Progress = Item::State::Idle;
        item->Attempts = 0;
    }
    _required = EnqueueAll(_manifest->RequiredBundles,
                           "[BM]: Bundle name '{0}' which is required to preload is not found in bundles list");
    // Views may wait for objects in other bundles. Download these bundles after the required ones. The queue is read
    // from its end, so put them before the required bundles.
    const auto requiredQueue = std::exchange(_queue, List<Ref<Item>>::New());
    for (const auto& content : _contents.Values())
        if (content->IsRequested()) Enqueue(content->Source);
    _queue.AddRange(requiredQueue);
    StartQueue();
    // If all these bundles are stored on the device, nothing is downloaded, so don't report a download.
    if (!requiredQueue.All(&Item::IsStored)) _requiredDownloadingStarted.Dispatch();
}

/// Adds bundles to the queue. They are downloaded in the order of `names`. Returns the bundles that aren't ready for
/// use yet. `missing` is the error that is logged for an unknown name.
List<Ref<BundleManager::Item>> BundleManager::EnqueueAll(const List<String>& names, std::string_view missing) {
    auto queued = List<Ref<Item>>::New();
    // The queue is read from its end, so add the names in reverse order.
    for (int32_t i = names ? names.Count() - 1 : -1; i >= 0; --i) {
        const auto* item = _items.Find(names[i]);
        if (!item)
            Log.ErrorFormat(missing, names[i]);
        else if (Enqueue(*item) || (*item)->IsOnItsWay())
            queued.Add(*item);
    }
    return queued;
}

/// Adds a bundle to the queue, and also the bundles that it needs. If the bundle is already in the queue and `isUrgent`
/// is true, moves it before the others. Returns true if the bundle will be downloaded. Returns false if it is already
/// downloaded, has failed or can't be used, for example because it doesn't exist in the player's language.
bool BundleManager::Enqueue(const Ref<Item>& item, bool isUrgent) {
    if (item->Progress == Item::State::Queued) {
        // The queue is read from its end, so move an urgent bundle there.
        if (isUrgent && _queue.Remove(item)) _queue.Add(item);
        return true;
    }
    const auto& bundle = *item->Bundle;
    if (item->Progress != Item::State::Idle || DisableBundlesLoad) return false;
    if (bundle.IsLocalized() && !bundle.LocaleExists(_locale)) return false;
    // If the player has turned animations off, bundles with animations aren't needed.
    if (bundle.Group == Bundle::Groups::Animation && AppModel::Settings().AnimationEnabled() == SettingState::Disabled)
        return false;
    item->Locate(*_manifest, _locale);
    item->Progress = Item::State::Queued;
    _queue.Add(item);
    // Also add the bundles that this one needs. They must be downloaded first. The queue is read from its end, so add
    // them after this bundle.
    if (bundle.ParentBundles)
        for (const auto& name : bundle.ParentBundles)
            if (const auto* parent = _items.Find(name)) Enqueue(*parent, /*isUrgent=*/true);
    return true;
}

void BundleManager::StartQueue() {
    if (_routine) return;
    _routine = LoadQueue();
    RoutineLauncher::Start(_routine);
}

/// Downloads the bundles in the queue one by one. Before a bundle is tried again, waits 3 seconds for each of its
/// failed attempts.
Routine BundleManager::LoadQueue() {
    constexpr float PausePerFailure = 3.0f;
    for (;;) {
        co_yield nullptr;
        FinishRequired();
        _processing = TakeNext();
        if (!_processing) break;
        // A new login can begin during the pause or the download. If the bundles that it requires are complete, it
        // mustn't wait for the current bundle. So call FinishRequired() in each frame.
        const float pauseEnd = TimeCore::UnscaledTime() + PausePerFailure * static_cast<float>(_processing->Attempts);
        while (TimeCore::UnscaledTime() < pauseEnd) {
            co_yield nullptr;
            FinishRequired();
        }
        _download = BundleCache::Load(_processing->Address);
        while (!_download->IsDone()) {
            UpdateProgress();
            co_yield nullptr;
            FinishRequired();
        }
        FinishDownload(std::exchange(_processing, nullptr));
        UpdateProgress();
    }
    _routine = Routine();
}

/// Removes the next bundle from the queue and returns it. Bundles that are stored on the device come first, because
/// they only have to be opened. Then come the bundles with the highest priority.
Ref<BundleManager::Item> BundleManager::TakeNext() {
    if (_queue.IsNullOrEmpty()) return nullptr;
    int32_t next = _queue.Count() - 1;
    while (next >= 0 && !_queue[next]->IsStored) --next;
    const bool isNoneStored = next < 0;
    if (isNoneStored) {
        next = 0;
        for (int32_t i = 1; i < _queue.Count(); ++i)
            // The queue is read from its end. So if several bundles have the highest priority, take the last.
            if (_queue[i]->Bundle->Priority >= _queue[next]->Bundle->Priority) next = i;
    }
    const auto item = _queue[next];
    _queue.RemoveAt(next);
    return item;
}

void BundleManager::FinishDownload(const Ref<Item>& item) {
    const auto download = std::exchange(_download, nullptr);
    item->Opened = download->Bundle();
    if (!item->Opened) return Retry(item, download->Error());
    item->Progress = Item::State::Waiting;
    OpenComplete();
}

/// Puts a bundle back into the queue after a failed download. Gives up after 6 attempts.
///
/// There is first one attempt, later two in a row, and finally three in a row. In between, the other bundles of the
/// same priority are downloaded, so they don't have to wait for all 6 attempts.
void BundleManager::Retry(const Ref<Item>& item, const String& error) {
    constexpr int32_t MaxAttempts = 6;
    const int32_t attempts = ++item->Attempts;
    const bool isRoundOver = attempts == 1 || attempts == 3;
    if (attempts == MaxAttempts) {
        Log.WarnFormat("[BM]: Bundle '{0}' (v{1}, {2}) failed to be loaded with {3} attempts. Set flag to Failed. {4}",
                       item->Name, item->Address.Version, HideQueryValues(item->Address.Url), attempts, error);
        Fail(item);
    } else if (isRoundOver) {
        Log.ErrorFormat("[BM]: Bundle '{0}' (v{1}, {2}) failed to be loaded. Set lowest priority.\n{3}", item->Name,
                        item->Address.Version, HideQueryValues(item->Address.Url), error);
        _queue.Insert(0, item);  // the queue is read from its end, so the other bundles come first
    } else {
        Log.WarnFormat("[BM]: Bundle '{0}' (v{1}, {2}) failed to be loaded. Start attempt #{3}.\n{4}.", item->Name,
                       item->Address.Version, HideQueryValues(item->Address.Url), attempts + 1, error);
        _queue.Add(item);  // this bundle is next
    }
}

/// Reports to everybody who waits for the bundle that it can't be loaded. Bundles that need it fail too.
void BundleManager::Fail(const Ref<Item>& item) {
    item->Progress = Item::State::Failed;
    _queue.Remove(item);
    if (const auto opened = std::exchange(item->Opened, nullptr)) opened->Unload(/*withObjects=*/true);
    for (const auto& content : ContentsOf(*item)) content->ReportError();
    for (const auto& other : _items.Values())
        if (other->IsOnItsWay() && other->Needs(item->Bundle->Name)) Fail(other);
}

/// Returns the bundle, the bundles that it needs, the bundles that these need, and so on.
List<Ref<BundleManager::Item>> BundleManager::WithParents(const Ref<Item>& item) const {
    List all{item};
    for (int32_t i = 0; i < all.Count(); ++i) {  // the list grows in this loop
        const auto bundle = all[i]->Bundle;
        if (!bundle->ParentBundles) continue;
        for (const auto& name : bundle->ParentBundles)
            if (const auto* parent = _items.Find(name); parent && !all.Contains(*parent)) all.Add(*parent);
    }
    return all;
}

/// A downloaded bundle can't be used while another bundle that it needs is missing. Finds the bundles that now have
/// everything they need, and marks them as `Open`. Loads their objects if callbacks wait for them.
void BundleManager::OpenComplete() {
    const auto isMissing = [](const Ref<Item>& item) { return item->Progress == Item::State::Queued; };
    for (const auto& item : _items.Values()) {
        if (item->Progress != Item::State::Waiting || WithParents(item).Any(isMissing)) continue;
        item->Progress = Item::State::Open;
        LoadObjects(item);
    }
}

/// Begins to load all objects of an open bundle if somebody waits for one of them.
void BundleManager::LoadObjects(const Ref<Item>& item) {
    if (item->Progress != Item::State::Open || !ContentsOf(*item).Any(&Content::IsRequested)) return;
    item->Progress = Item::State::Loading;
    item->Load = item->Opened->LoadAll();
    // The manager or the bundle may no longer exist when loading has finished.
    item->Load->Then([weakSelf = Weak(this), weakItem = Weak(item.Get())] {
        const auto self = weakSelf.Lock();
        if (const auto loaded = weakItem.Lock(); self && loaded) self->ObjectsLoaded(loaded);
    });
}

static String NameOf(const Link<Object>& object) {
    const auto node = object.As<SceneNode>();
    return node ? node->Name() : object.As<EngineAsset>()->Name();
}

/// Stores each loaded object in its `Content`, which is found by the object's name.
void BundleManager::StoreObjects(const Ref<Item>& item) {
    item->Objects = List<Ref<Object>>::New();
    const auto load = std::exchange(item->Load, nullptr);
    for (const auto& [path, object] : load->Objects()) {
        if (!object) continue;
        item->Objects.Add(object.Get());
        // The manifest lists most objects by their name, such as "Tank". If pictures in different folders have the same
        // name, it adds the folder: "Icons/Tank". So look for both names.
        const auto name = NameOf(object);
        for (const auto& contentName : {name, path.Substring(0, path.LastIndexOf("/") + 1) + name})
            if (const auto content = FindContent(contentName); content && content->Source == item)
                content->Store(object);
    }
}

/// Called when the objects of a bundle are loaded. Passes them to everybody who waits for them.
void BundleManager::ObjectsLoaded(const Ref<Item>& item) {
    item->Progress = Item::State::Loaded;
    StoreObjects(item);
    // Close the bundle. Its loaded objects stay in memory. But keep the bundle open if it contains scenes, because they
    // are loaded later, or if other bundles need it.
    const auto needsThisBundle = [&](const Ref<Item>& other) { return other->Needs(item->Bundle->Name); };
    if (!item->Opened->HasScenes() && !_items.Values().Any(needsThisBundle))
        std::exchange(item->Opened, nullptr)->Unload(/*withObjects=*/false);
    Log.InfoFormat("[BM]: Bundle '{0}' (v{1}) loaded: {2} objects, {3}", item->Name, item->Address.Version,
                   item->Objects.Count(), HideQueryValues(item->Address.Url));
    for (const auto& content : ContentsOf(*item)) {
        if (content->IsLoaded())
            content->ReportLoaded();
        else
            content->ReportError();
    }
}

/// Raises `RequiredLoaded` if all required bundles are downloaded or have failed. Then adds the optional bundles to the
/// queue.
void BundleManager::FinishRequired() {
    if (!_required || _required.Any(&Item::IsOnItsWay)) return;
    const auto required = std::exchange(_required, nullptr);
    const bool isComplete = required.All([](const Ref<Item>& item) { return item->Progress != Item::State::Failed; });
    _requiredLoaded.Dispatch(isComplete ? nullptr
                                        : ExceptionRef::Of(WebException("Cannot load required bundles",
                                                                        WebExceptionStatus::ConnectFailure)));
    // A subscriber of `RequiredLoaded` may have called `Uninitialize` or `Load`.
    if (!_manifest || _required || !_loadsOptional) return;
    _loadsOptional = false;
    EnqueueAll(_manifest->OptionalBundles,
               "[BM]: Bundle name '{0}' which is scheduled to preload is not found in bundles list");
}

/// Computes the progress that the loading screen shows: the downloaded part of the required bundles, from 0 to 1. If it
/// has grown, raises the event `_stage`, which updates the screen. The progress never gets smaller, even if a download
/// must start again.
void BundleManager::UpdateProgress() {
    if (_required.IsNullOrEmpty()) return;
    const auto progressOf = [this](const Ref<Item>& item) {
        if (item == _processing && _download) return _download->Progress();
        return item->IsOnItsWay() || item->Progress == Item::State::Failed ? 0.0f : 1.0f;
    };
    const float progress = _required.Sum(progressOf) / static_cast<float>(_required.Count());
    if (progress <= _progress) return;
    _progress = progress;
    StaticEvent::DispatchEnqueue(_stage);
}

String BundleManager::CurrentLoadingBundle() const { return _processing ? _processing->Address.Url : String(); }

int32_t BundleManager::CurrentProgress() const {
    return _download ? static_cast<int32_t>(_download->Progress() * 100) : 0;
}

}
