#pragma once

// In the game, values that belong together are members of a record instead.

#include "base/Equality.h"
#include "base/Object.h"
#include "base/text/Format.h"

namespace vantrel {

/// Two values. Two tuples are equal if their values are equal.
template <class T1, class T2>
class SerializableTupleOf final : public Object {
public:
    SerializableTupleOf(T1 item1, T2 item2) : Item1(std::move(item1)), Item2(std::move(item2)) {}

    const T1 Item1;
    const T2 Item2;

    bool Equals(const Object& other) const override {
        const auto* tuple = dynamic_cast<const SerializableTupleOf*>(&other);
        return tuple && AreEqual(Item1, tuple->Item1) && AreEqual(Item2, tuple->Item2);
    }
    int32_t GetHashCode() const override { return static_cast<int32_t>(HashOf(Item1) * 33 ^ HashOf(Item2)); }
    String ToString() const override { return Format("({0}, {1})", Item1, Item2); }
};

class SerializableTuple {
public:
    template <class T1, class T2>
    static Ref<SerializableTupleOf<T1, T2>> Create(T1 item1, T2 item2) {
        return New<SerializableTupleOf<T1, T2>>(std::move(item1), std::move(item2));
    }
};

}
