#pragma once

#include "base/Object.h"
#include "base/Register.h"

namespace vantrel {

/// A key with its value, for data from the server. In JSON, this is an object with the members `k` and `v`.
template <class K, class V>
class KeyValuePairMutable : public Object {
    VANTREL_OBJECT(KeyValuePairMutable)
    K Key{};
    V Value{};

    KeyValuePairMutable() = default;
    KeyValuePairMutable(K key, V value) : Key(std::move(key)), Value(std::move(value)) {}
};
VANTREL_TEMPLATE_TYPE((class K, class V), KeyValuePairMutable, (K, V), Object,
    FIELD(Key, "k"),
    FIELD(Value, "v"))

}
