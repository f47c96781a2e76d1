#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Where `UserRecords` has the record of that type.
template <class T>
inline int32_t UserRecordIndex = -1;

/// Those records of a player's state that only one feature knows. They come from the features' own source files, see
/// `UserPart.h`, and are on the wire beside the members of `UserGameData`.
class UserRecords : public Object {
    VANTREL_OBJECT(UserRecords)
    /// Absent until the server has sent it.
    template <class T>
    Ref<T>& Get() noexcept {
        void* const record = &_records[UserRecordIndex<T>];  // all references to objects are alike
        return *static_cast<Ref<T>*>(record);
    }
    template <class T>
    const Ref<T>& Get() const noexcept {
        return const_cast<UserRecords*>(this)->Get<T>();
    }

private:
    static constexpr int32_t Most = 32;
    static TypeInfo Describe();

    Ref<Object> _records[Most];
};

}
