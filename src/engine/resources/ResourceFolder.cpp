#include "engine/resources/ResourceFolder.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "base/Exception.h"
#include "system/FileAccess.h"

namespace vantrel {

namespace {

class DataFolder final : public Implements<Object, IResourceFolder> {
public:
    explicit DataFolder(const String& path) : _path(path) {}

    bool Exists(const String& path) const override {
        std::error_code error;
        return std::filesystem::is_regular_file(At(path), error);
    }
    std::string Read(const String& path) const override { return ReadFile(String(At(path))); }
    List<String> FilesIn(const String& folder) const override {
        std::vector<std::string> names;
        std::error_code error;
        for (const auto& entry : std::filesystem::directory_iterator(At(folder), error))
            if (entry.is_regular_file(error)) names.push_back(entry.path().filename());
        std::ranges::sort(names);
        auto files = List<String>::New();
        for (const auto& name : names) files.Add(name);
        return files;
    }

private:
    std::string At(const String& path) const {
        CheckResourcePath(path);
        return std::string(_path.View()) + '/' + std::string(path.View());
    }

    const String _path;
};

}

/// Throws an exception if the path is invalid or could lead to a file outside of the resource folder.
void CheckResourcePath(const String& path) {
    // Checks one part of the path. The name ".." would lead out of the folder. A `\` could do this too, because it
    // separates folders on some systems. A character with the code 0 would cut off the rest of the path.
    const auto isName = [](std::string_view name) {
        return !name.empty() && name != "." && name != ".." &&
               name.find_first_of(std::string_view("\\\0", 2)) == name.npos;
    };
    for (const auto& name : path.Split('/'))
        if (!isName(name)) throw ArgumentException("This isn't the path of a resource: " + path);
}

Ref<IResourceFolder> OpenDataFolder(const String& name) {
    const char* data = std::getenv("VANTREL_DATA");
    return New<DataFolder>(String::Concat({data && *data ? data : "data", "/", name}));
}

}
