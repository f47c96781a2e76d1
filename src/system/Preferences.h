#pragma once

#include "base/Action.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Small values that outlive the program: one for each key, a text, a float or a whole number. From any thread.
class IPreferences : public Interface {
public:
    virtual bool Contains(const String& key) const = 0;
    // "", 0 and 0 for a missing value or one of another kind.
    virtual String GetString(const String& key) const = 0;
    virtual float GetFloat(const String& key) const = 0;
    virtual int32_t GetInt(const String& key) const = 0;
    virtual void SetString(const String& key, const String& value) = 0;
    virtual void SetFloat(const String& key, float value) = 0;
    virtual void SetInt(const String& key, int32_t value) = 0;
    virtual void Delete(const String& key) = 0;
    virtual void DeleteAll() = 0;
    /// Changes are kept for good only from here on, and those of other programs of the user's are taken. Throws an
    /// `IOException` when that fails.
    virtual void Save() = 0;
    /// The same for a change that depends on what others have saved: it sees that, and nobody saves meanwhile.
    virtual void Update(const Action<>& change) = 0;
};

/// In a file that only the user can read.
Ref<IPreferences> OpenPreferences(const String& path);

}
