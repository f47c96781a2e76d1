#pragma once

#include "system/Files.h"
#include "system/Preferences.h"

namespace vantrel {

/// Preferences that can't store new values, because the disk is full.
class FullPreferences : public Implements<Object, IPreferences> {
public:
    explicit FullPreferences(Ref<IPreferences> stored) : _stored(std::move(stored)) {}
    bool Contains(const String& key) const override { return _stored->Contains(key); }
    String GetString(const String& key) const override { return _stored->GetString(key); }
    float GetFloat(const String& key) const override { return _stored->GetFloat(key); }
    int32_t GetInt(const String& key) const override { return _stored->GetInt(key); }
    void SetString(const String& key, const String& value) override { _stored->SetString(key, value); }
    void SetFloat(const String& key, float value) override { _stored->SetFloat(key, value); }
    void SetInt(const String& key, int32_t value) override { _stored->SetInt(key, value); }
    void Delete(const String& key) override { _stored->Delete(key); }
    void DeleteAll() override { _stored->DeleteAll(); }
    void Save() override { throw DiskFullException("Unable to write preferences: No space left on device"); }

private:
    const Ref<IPreferences> _stored;
};

}
