#pragma once

#include <type_traits>

#include "base/Dictionary.h"

namespace vantrel {

/// Returns the collection that `table` contains for this key, for example a list or another dictionary. Creates it if
/// it is missing.
template <class K, class V>
V& GetOrCreate(Dictionary<K, V>& table, const std::type_identity_t<K>& key) {
    V& collection = table.GetOrAdd(key);
    if (!collection) collection = V::New();
    return collection;
}

}
