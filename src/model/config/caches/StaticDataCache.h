#pragma once

#include "model/config/caches/FileCache.h"

namespace vantrel {

class StaticData;

/// The game's configuration in the versions that were used last, at most ten.
class StaticDataCache : public FileCache {
public:
    static constexpr int32_t MaxNumberOfItems = 10;

    StaticDataCache();

    List<String> GetKnownHashes() const;
    /// Throws when there is none with this hash, or when it can't be read.
    Ref<StaticData> Load(const String& hash);
    void Save(const String& hash, const Ref<const StaticData>& data);
};

}
