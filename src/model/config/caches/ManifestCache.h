#pragma once

#include "model/config/caches/FileCache.h"

namespace vantrel {

class VersionedManifest;

/// Caches the latest manifest. The manifest lists the bundles: files with textures, scenes and other assets that the
/// game downloads.
class ManifestCache : public FileCache {
public:
    explicit ManifestCache(String loginServer);

    /// Returns the hash of the cached manifest, or null if the cache has no manifest of this login server.
    String GetHash() const;
    /// Reads the cached manifest. Throws if the cache has no manifest of this login server, or if the file can't be
    /// read.
    Ref<VersionedManifest> Load();
    void Save(const String& hash, const Ref<const VersionedManifest>& manifest);
};

}
