#pragma once

#include "model/config/caches/FileCache.h"

namespace vantrel {

class StaticData;

/// Caches the ten most recently used versions of the game's configuration. At login, the client sends their hashes. If
/// the server wants to use one of these versions, the client needn't download it.
class StaticDataCache : public FileCache {
public:
    static constexpr int32_t MaxNumberOfItems = 10;

    explicit StaticDataCache(String loginServer);

    List<String> GetKnownHashes() const;
    /// Reads the cached configuration with this hash. Throws if the cache doesn't contain it, or if the file can't be
    /// read.
    Ref<StaticData> Load(const String& hash);
    void Save(const String& hash, const Ref<const StaticData>& data);
};

}
