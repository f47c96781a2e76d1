#pragma once

#include <cstddef>
#include <cstring>

#include "base/Exception.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// A temporary variable whose type is known only at run time.
class JsonTemporary {
public:
    /// Creates a variable with the default value of the type.
    explicit JsonTemporary(const TypeInfo& type) : JsonTemporary(type.Variable()) {
        if (_traits.construct)
            _traits.construct(_place, 1);
        else  // the default value consists of zero bytes
            std::memset(_place, 0, _traits.size);
    }
    /// Creates a variable and stores the current value of a computed property in it. `member` describes the property.
    JsonTemporary(const Object& object, const MemberInfo& member) : JsonTemporary(member.type->Variable()) {
        member.get(&object, _place);
    }
    JsonTemporary(const JsonTemporary&) = delete;
    ~JsonTemporary() {
        if (_traits.destroy) _traits.destroy(_place, 1);
    }

    /// Returns the address of the variable.
    void* Place() noexcept { return _place; }

private:
    explicit JsonTemporary(const ElementTraits& traits) : _traits(traits) {
        if (traits.size > sizeof _place) throw NotSupportedException("A value of this size");
    }

    const ElementTraits& _traits;
    alignas(std::max_align_t) std::byte _place[32];
};

}
