#include "model/config/caches/ManifestCache.h"

#include "base/Exception.h"
#include "model/config/manifest/VersionedManifest.h"

namespace vantrel {

ManifestCache::ManifestCache(String loginServer)
    : FileCache(std::move(loginServer), "ManifestCache", "manifest-{0}.dat", "manifestinfo.dat") {}

String ManifestCache::GetHash() const { return Items().Count() > 0 ? Items().First()->Hash : String(); }

Ref<VersionedManifest> ManifestCache::Load() {
    if (Items().Count() == 0) throw InvalidOperationException("No cached manifests");
    return LoadData(Items().First(), VersionedManifest::ThisType).Cast<VersionedManifest>();
}

void ManifestCache::Save(const String& hash, const Ref<const VersionedManifest>& manifest) {
    SaveData(hash, *manifest, 0);
}

}
