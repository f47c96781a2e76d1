#include "model/config/caches/StaticDataCache.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "model/config/StaticData.h"

namespace vantrel {

namespace {

constexpr char Name[] = "StaticDataCache";

}

StaticDataCache::StaticDataCache(String loginServer)
    : FileCache(std::move(loginServer), Name, "static-{0}.dat", "static.dat") {}

List<String> StaticDataCache::GetKnownHashes() const {
    auto hashes = Items().Select(&FileCacheEntry::Hash);
    LogManager::GetLogger(Name).InfoFormat("Get known hashes: {0}", JsonMain::ToJsonStr(hashes));
    return hashes;
}

Ref<StaticData> StaticDataCache::Load(const String& hash) {
    const auto entry = Items().FirstOrDefault([&](const auto& item) { return item->Hash == hash; });
    if (!entry) throw KeyNotFoundException(Format("Hash has not been found: \"{0}\"", hash));
    return LoadData(entry, StaticData::ThisType).Cast<StaticData>();
}

void StaticDataCache::Save(const String& hash, const Ref<const StaticData>& data) {
    SaveData(hash, *data, MaxNumberOfItems - 1);
}

}
