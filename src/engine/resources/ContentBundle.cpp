#include "engine/resources/ContentBundle.h"

#include <zip.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "engine/FrameQueue.h"
#include "engine/FrameStep.h"
#include "system/Files.h"
#include "system/Stopwatch.h"
#include "system/Threads.h"

namespace vantrel {

static constinit Logger Log("ContentBundle");

namespace {

constexpr uint64_t MaxFileSize = 256 << 20;  // a small archive could otherwise claim files that fill the memory
constexpr int64_t MillisecondsInFrame = 5;

/// The files of a zip archive in memory.
class Archive final : public Implements<Object, IResourceFolder> {
public:
    explicit Archive(std::string data) : _data(std::move(data)) {
        zip_error_t error;
        zip_error_init(&error);
        auto* source = zip_source_buffer_create(_data.data(), _data.size(), 0, &error);
        _zip = source ? zip_open_from_source(source, ZIP_RDONLY | ZIP_CHECKCONS, &error) : nullptr;
        if (_zip) return;
        const String message = zip_error_strerror(&error);
        zip_error_fini(&error);
        if (source) zip_source_free(source);
        throw FormatException("This is no content bundle: " + message);
    }
    ~Archive() override { zip_discard(_zip); }

    bool Exists(const String& path) const override {
        CheckResourcePath(path);
        const std::lock_guard lock(_mutex);
        return zip_name_locate(_zip, path.CStr(), 0) >= 0;
    }
    std::string Read(const String& path) const override {
        CheckResourcePath(path);
        const std::lock_guard lock(_mutex);
        zip_stat_t status;
        if (zip_stat(_zip, path.CStr(), 0, &status) != 0) throw FileNotFoundException(path);
        if (!(status.valid & ZIP_STAT_SIZE) || status.size > MaxFileSize) throw IOException("Too large: " + path);
        const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(_zip, status.index, 0),
                                                                     &zip_fclose);
        std::string content(status.size, '\0');
        if (!file || zip_fread(file.get(), content.data(), content.size()) != static_cast<int64_t>(content.size()))
            throw IOException("Damaged: " + path);
        // libzip compares the checksum of a file only when it has reached the end. So try to read one more byte. The
        // result is 0 if the file is undamaged.
        if (char none; zip_fread(file.get(), &none, 1) != 0) throw IOException("Damaged: " + path);
        return content;
    }
    List<String> FilesIn(const String& folder) const override {
        auto names = List<String>::New();
        for (const auto& file : All())
            if (file.StartsWith(folder + "/") && file.IndexOf("/", folder.Size() + 1) < 0)
                names.Add(file.Substring(folder.Size() + 1));
        return names;
    }
    /// Returns all paths, sorted.
    List<String> All() const {
        const std::lock_guard lock(_mutex);
        auto files = List<String>::New();
        for (zip_int64_t i = 0; i < zip_get_num_entries(_zip, 0); ++i) {
            const String name = zip_get_name(_zip, static_cast<zip_uint64_t>(i), 0);
            if (!name.EndsWith("/")) files.Add(name);
        }
        return files.OrderBy([](const String& name) { return name; });
    }

private:
    const std::string _data;
    mutable std::mutex _mutex;
    zip_t* _zip;
};

std::vector<Ref<ContentBundle>>& Bundles() {
    static auto& bundles = *new std::vector<Ref<ContentBundle>>();
    return bundles;
}

constinit std::atomic<int32_t> lastId = 0;

}

ContentBundle::ContentBundle(const Ref<ResourceStore>& store, const List<String>& files)
    : _id(++lastId), _store(store), _files(files) {}

Ref<ContentBundle> ContentBundle::Read(std::string archive) {
    const auto folder = New<Archive>(std::move(archive));
    const auto files = folder->All();
    // For libzip, a file without any content is an archive too.
    if (files.Count() == 0) throw FormatException("This content bundle contains no files");
    return New<ContentBundle>(New<ResourceStore>(folder), files);
}

void ContentBundle::Check() const {
    for (const auto& file : _files) _store->Folder()->Read(file);
}

const std::vector<Ref<ContentBundle>>& ContentBundle::AllOpen() { return Bundles(); }

void ContentBundle::Open() {
    if (std::ranges::find(Bundles(), this, &Ref<ContentBundle>::Get) == Bundles().end()) Bundles().emplace_back(this);
}

bool ContentBundle::HasScenes() const {
    return _files.Any([](const String& file) { return file.StartsWith("Scenes/") && file.EndsWith(".yaml"); });
}

/// Reads all files on another thread. Then `FinishNextObjects` creates the objects on the main thread. It creates only
/// some of them in each frame, so that the game doesn't stop meanwhile.
Ref<BundleObjects> ContentBundle::LoadAll() {
    const auto objects = New<BundleObjects>();
    System::Threads().Run([objects, store = _store, files = _files] {
        for (const auto& file : files) {
            try {
                const auto path = file.Substring(0, file.LastIndexOf("."));
                // One file can contain several objects. For example, a picture is loaded as a texture and as a sprite.
                for (const auto* type : store->TypesOf(file))
                    objects->_parts.push_back({path, type, store->Read(path, *type)});
            } catch (...) {
                Log.Error(Format("Loading {0}", file), ExceptionRef::Current());
            }
        }
        FrameQueue::Add([=] { objects->FinishNextObjects(store); });
    });
    return objects;
}

/// Creates objects for a few milliseconds and continues in the next frame. This way, the game doesn't stop moving.
void BundleObjects::FinishNextObjects(const Ref<ResourceStore>& store) {
    const Stopwatch watch;
    while (_next < _parts.size() && watch.ElapsedMilliseconds() < MillisecondsInFrame) {
        const auto& part = _parts[_next++];
        if (const auto object = store->Finish(part.path, *part.type, part.read)) _objects.Add({part.path, object});
    }
    if (_next == _parts.size()) return Finish();
    SetProgress(static_cast<float>(_next) / static_cast<float>(_parts.size()));
    FrameQueue::Add([self = Ref(this), store] { self->FinishNextObjects(store); });
}

void ContentBundle::Unload(bool withObjects) {
    const Ref held(this);
    std::erase(Bundles(), held);
    if (withObjects) _store->Destroy();
}

VANTREL_FRAME_STEP(Reset, [] {
    while (!Bundles().empty()) Ref(Bundles().back())->Unload(true);
})

}
