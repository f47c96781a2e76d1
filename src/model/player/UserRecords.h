#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// The index at which `UserRecords` stores the feature data of type T.
template <class T>
inline int32_t UserRecordIndex = -1;

/// The parts of a player's state that belong to only one feature each. They are called records. Each feature registers
/// its record in its own source file, see `UserPart.h`. In JSON, the records are members of `UserGameData`.
class UserRecords : public Object {
    VANTREL_OBJECT(UserRecords)
    /// Returns the feature data of type T, or null until the server has sent it.
    template <class T>
    Ref<T>& Get() {
        return *static_cast<Ref<T>*>(Record(UserRecordIndex<T>));  // all references have an identical memory layout
    }
    template <class T>
    const Ref<T>& Get() const {
        return const_cast<UserRecords*>(this)->Get<T>();
    }

private:
    static constexpr int32_t MaxRecords = 32;
    static TypeInfo Describe();
    void* Record(int32_t index);

    Ref<Object> _records[MaxRecords];
};

}
