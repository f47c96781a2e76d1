#include "extras/authoring/Pipeline.h"

#include <filesystem>

#include "base/Action.h"
#include "base/Exception.h"

namespace vantrel {

namespace fs = std::filesystem;

namespace {

class Step final : public Implements<Object, IPipelineStep> {
public:
    explicit Step(Action<> work) : _work(std::move(work)) {}
    void Perform() const override {
        try {
            _work();
        } catch (const fs::filesystem_error& e) {
            throw IOException(e.what());
        }
    }

private:
    const Action<> _work;
};

/// Returns true if `path` is the folder or lies below it.
bool IsWithin(const fs::path& path, const fs::path& folder) {
    const auto inner = fs::weakly_canonical(path), outer = fs::weakly_canonical(folder);
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

/// Prepares the path `to`, so that the folder `from` can be copied or moved there. Deletes an old folder `to` and
/// creates the parent folder. Checks both paths first, so that a wrong path deletes nothing.
void MakeRoom(const fs::path& from, const fs::path& to) {
    if (!fs::is_directory(from)) throw IOException("There is no folder " + from.string());
    if (IsWithin(from, to) || IsWithin(to, from))
        throw ArgumentException("One folder lies within the other: " + from.string() + ", " + to.string());
    fs::remove_all(to);
    if (to.has_parent_path()) fs::create_directories(to.parent_path());
}

void CopyTree(const fs::path& from, const fs::path& to) {
    fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::copy_symlinks);
}

fs::path PathOf(const String& text) { return fs::path(text.View()); }

/// Returns a step that handles several files. For each pair of paths, `make` creates a step for a single file, and this
/// step is performed.
Ref<IPipelineStep> ForEach(Ref<IPipelineStep> (*make)(const String&, const String&), const List<String>& from,
                           const List<String>& to) {
    return New<Step>([=] {
        for (int32_t i = 0; i < from.Count(); ++i) make(from[i], to[i])->Perform();
    });
}

}

Ref<IPipelineStep> PipelineStepSequence(const List<Ref<IPipelineStep>>& steps) {
    return New<Step>([=] {
        for (const auto& step : steps) step->Perform();
    });
}

Ref<IPipelineStep> CopyDirectory(const String& from, const String& to) {
    return New<Step>([from = PathOf(from), to = PathOf(to)] {
        MakeRoom(from, to);
        CopyTree(from, to);
    });
}

/// Returns a step that moves a folder. Copies it if the target is on another disk.
Ref<IPipelineStep> MoveDirectory(const String& from, const String& to) {
    return New<Step>([from = PathOf(from), to = PathOf(to)] {
        MakeRoom(from, to);
        std::error_code error;
        fs::rename(from, to, error);
        if (!error) return;
        // `rename` can't move a folder to another disk, so copy the files instead. If `rename` has failed for another
        // reason, copying fails too and throws an exception.
        CopyTree(from, to);
        fs::remove_all(from);
    });
}

Ref<IPipelineStep> RemoveDirectory(const String& path) {
    return New<Step>([path = PathOf(path)] { fs::remove_all(path); });
}

Ref<IPipelineStep> CopyFile(const String& from, const String& to) {
    return New<Step>([from = PathOf(from), to = PathOf(to)] {
        // A missing file is ignored.
        if (fs::is_regular_file(from)) fs::copy_file(from, to, fs::copy_options::overwrite_existing);
    });
}

/// Returns a step that moves a file. The step fails if there is already a file at the new path.
Ref<IPipelineStep> MoveFile(const String& from, const String& to) {
    return New<Step>([from = PathOf(from), to = PathOf(to)] {
        if (to.has_parent_path()) fs::create_directories(to.parent_path());
        // A missing file is ignored.
        if (!fs::is_regular_file(from)) return;
        fs::copy_file(from, to);  // `rename` would replace an existing file
        fs::remove(from);
    });
}

Ref<IPipelineStep> CopyFiles(const List<String>& from, const List<String>& to) { return ForEach(&CopyFile, from, to); }
Ref<IPipelineStep> MoveFiles(const List<String>& from, const List<String>& to) { return ForEach(&MoveFile, from, to); }

}
