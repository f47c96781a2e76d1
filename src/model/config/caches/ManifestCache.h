#pragma once

#include "model/config/caches/FileCache.h"

namespace vantrel {

class VersionedManifest;

/// The manifest of the content bundles that the server sent last.
class ManifestCache : public FileCache {
public:
    ManifestCache();

    /// Absent when there is none.
    String GetHash() const;
    /// Throws when there is none, or when it can't be read.
    Ref<VersionedManifest> Load();
    void Save(const String& hash, const Ref<const VersionedManifest>& manifest);
};

}
