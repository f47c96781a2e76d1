/*
 * Presents folders on disk and nodes of a scene as the same kind of tree, so that one piece of
 * code can walk through both. In a scene, the child nodes take the place of directories and the
 * components that of files. `Recursive` and `WithExtension` wrap such a tree and change only what
 * it lists, so they can be combined. No listing is stored: each call of `Files` or `Directories`
 * asks the disk or the node again and creates new objects.
 */
#include "extras/authoring/Uri.h"

#include <filesystem>

#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

namespace {

namespace fs = std::filesystem;

class UriFile : public Implements<Object, IUri> {
public:
    explicit UriFile(fs::path path) : _path(std::move(path)) {}

    String Name() const override { return _path.filename().string(); }
    String Path() const override { return _path.string(); }
    Ref<IUri> Parent() const override;
    List<Ref<IUri>> Files() const override { return List<Ref<IUri>>::New(); }
    List<Ref<IUri>> Directories() const override { return List<Ref<IUri>>::New(); }

protected:
    const fs::path _path;
};

class UriDirectory final : public UriFile {
public:
    using UriFile::UriFile;
    List<Ref<IUri>> Files() const override { return All<UriFile>(&fs::directory_entry::is_regular_file); }
    List<Ref<IUri>> Directories() const override { return All<UriDirectory>(&fs::directory_entry::is_directory); }

private:
    /// Returns the files or the subdirectories of this directory. `isWanted` selects them and is `is_regular_file` or
    /// `is_directory`. `T` is the class of the returned objects, `UriFile` or `UriDirectory`.
    template <class T>
    List<Ref<IUri>> All(bool (fs::directory_entry::*isWanted)(std::error_code&) const noexcept) const {
        auto all = List<Ref<IUri>>::New();
        std::error_code error;
        // If the directory can't be opened, the iterator is at its end at once, so the loop is
        // skipped and `error` leads to the exception below. The order of the entries is
        // unspecified. Both tests follow symbolic links, so a link to a folder counts as a
        // directory.
        for (const auto& entry : fs::directory_iterator(_path, error))
            if ((entry.*isWanted)(error)) all.Add(New<T>(entry.path()));
        if (error) throw IOException(Format("{0} can't be listed: {1}", Name(), error.message()));
        return all;
    }
};

// Defined only here because it needs the complete `UriDirectory`, which derives from `UriFile`. A
// relative path ends at its first part, not at the working directory: "art/ui" leads to "art", and
// then to null.
Ref<IUri> UriFile::Parent() const {
    const auto above = _path.parent_path();
    // For the topmost directory, `parent_path` returns this directory itself.
    return above.empty() || above == _path ? nullptr : Ref<IUri>(New<UriDirectory>(above));
}

class UriComponent final : public Implements<Object, IUri> {
public:
    explicit UriComponent(const Link<Component>& component) : _component(component) {}

    String Name() const override { return _component->GetType().name; }
    String Path() const override { return ""; }
    Ref<IUri> Parent() const override { return AsUri(_component->Node()); }
    List<Ref<IUri>> Files() const override { return List<Ref<IUri>>::New(); }
    List<Ref<IUri>> Directories() const override { return List<Ref<IUri>>::New(); }
    Link<Component> AsComponent() const override { return _component; }

private:
    const Link<Component> _component;
};

class UriNode final : public Implements<Object, IUri> {
public:
    explicit UriNode(const Link<SceneNode>& node) : _node(node) {}

    String Name() const override { return _node->Name(); }
    String Path() const override { return ""; }
    // `AsUri` never returns null, even for a null node. Without this check, the loop in `Parents`
    // would go on past the top node.
    Ref<IUri> Parent() const override { return _node->Parent() ? AsUri(_node->Parent()) : nullptr; }
    List<Ref<IUri>> Files() const override {
        return _node->GetAll<Component>().Select(
            [](const Link<Component>& component) -> Ref<IUri> { return New<UriComponent>(component); });
    }
    List<Ref<IUri>> Directories() const override { return _node->Children().Select(&AsUri); }
    Link<SceneNode> AsNode() const override { return _node; }

private:
    const Link<SceneNode> _node;
};

/// Passes all calls to another `IUri`. Subclasses change the result of `Files` or `Directories`, for example by a
/// filter.
class UriView : public Implements<Object, IUri> {
public:
    explicit UriView(const Ref<IUri>& uri) : _uri(uri) {}

    String Name() const override { return _uri->Name(); }
    String Path() const override { return _uri->Path(); }
    Ref<IUri> Parent() const override { return _uri->Parent(); }
    List<Ref<IUri>> Files() const override { return _uri->Files(); }
    List<Ref<IUri>> Directories() const override { return _uri->Directories(); }

protected:
    const Ref<IUri> _uri;
};

class UriRecursive final : public UriView {
public:
    using UriView::UriView;
    List<Ref<IUri>> Files() const override {
        // The other files are appended to this list, so `_uri` must return a list that it doesn't
        // keep itself.
        auto files = _uri->Files();
        for (const auto& directory : _uri->Directories()) files.AddRange(Recursive(directory)->Files());
        return files;
    }
    // Lists each directory after the ones inside it. If this one contains `a` and `b`, and `a`
    // contains `c`, the result is `c`, `a`, `b`. The returned directories aren't recursive
    // themselves.
    List<Ref<IUri>> Directories() const override {
        const auto own = _uri->Directories();
        auto directories = own.SelectMany([](const Ref<IUri>& each) { return Recursive(each)->Directories(); });
        directories.AddRange(own);
        return directories;
    }
};

class UriFilteredByExtension final : public UriView {
public:
    UriFilteredByExtension(const Ref<IUri>& uri, const List<String>& extensions)
        : UriView(uri), _extensions(extensions) {}
    List<Ref<IUri>> Files() const override {
        return _uri->Files().Where([this](const Ref<IUri>& file) {
            // The extension includes the dot and is only the last one: "a.tar.gz" has ".gz".
            return _extensions.Contains(fs::path(file->Path().View()).extension().string());
        });
    }

private:
    const List<String> _extensions;
};

}

Ref<IUri> AsUri(const Link<SceneNode>& node) { return New<UriNode>(node); }
// Doesn't access the disk. A missing directory is noticed only when its content is listed.
Ref<IUri> AsDirectory(const String& path) { return New<UriDirectory>(fs::path(path.View())); }
Ref<IUri> AsFile(const String& path) { return New<UriFile>(fs::path(path.View())); }
Ref<IUri> Recursive(const Ref<IUri>& uri) { return New<UriRecursive>(uri); }
// To filter all levels, write `WithExtension(Recursive(uri), extensions)`. The other way round,
// only the files of the top level are filtered, because `Directories` returns the subdirectories
// without the filter.
Ref<IUri> WithExtension(const Ref<IUri>& uri, const List<String>& extensions) {
    return New<UriFilteredByExtension>(uri, extensions);
}

// Starts with the nearest parent and leaves out `uri` itself: "/art/ui/a.png" gives "/art/ui",
// "/art", "/". Ends only when `Parent` returns null, so every `IUri` must do that at its top.
List<Ref<IUri>> Parents(const Ref<IUri>& uri) {
    auto parents = List<Ref<IUri>>::New();
    for (auto above = uri->Parent(); above; above = above->Parent()) parents.Add(above);
    return parents;
}

}
