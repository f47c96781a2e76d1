/*
 * Stands in for a resource folder on disk, so tests can write files as plain entries of a map,
 * even while the folder is in use.
 */
#pragma once

#include <map>

#include "engine/resources/BuiltIn.h"
#include "system/Files.h"

namespace vantrel {

/// A resource folder whose files are given by the test.
class TextFolder final : public Implements<Object, IResourceFolder> {
public:
    bool Exists(const String& path) const override { return files.contains(path); }
    std::string Read(const String& path) const override {
        if (!Exists(path)) throw FileNotFoundException(path);
        return files.at(path);
    }
    List<String> FilesIn(const String& folder) const override {
        auto names = List<String>::New();
        for (const auto& [path, text] : files)
            if (path.StartsWith(folder + "/")) names.Add(path.Substring(folder.Size() + 1));
        return names;
    }

    std::map<String, std::string> files;
};

}
