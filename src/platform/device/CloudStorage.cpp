/*
 * Picks a storage for the player's values at run time: one that forwards to a Java class, or one
 * that keeps nothing. Create() first looks the Java class up, and only constructs the forwarding
 * storage if that works. From then on, each access is a call by method name, whose result is
 * converted to the C++ type.
 */
#include "platform/device/CloudStorage.h"

#include "core/device/AndroidCallsHelper.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

namespace {

constexpr char CloudHelper[] = "com.orvandi.cloudsettings.CloudHelper";

class CloudStorageAndroid : public Implements<Object, ICloudStorage> {
public:
    // Runs before any other call can be made, so the Java class has its context by then.
    CloudStorageAndroid() {
        Call("Initialization", {AndroidCallsHelper::CallMethodFromActivity("getApplicationContext")});
    }

    bool IsExist(const String& key) override { return Call("IsExist", {Value::Of(key)}).To<bool>(); }
    String GetString(const String& key) override { return Call("GetString", {Value::Of(key)}).To<String>(); }
    float GetFloat(const String& key) override { return Call("GetFloat", {Value::Of(key)}).To<float>(); }
    int32_t GetInt(const String& key) override { return Call("GetInt", {Value::Of(key)}).To<int32_t>(); }
    void SetString(const String& key, const String& value) override {
        Call("SetString", {Value::Of(key), Value::Of(value)});
    }
    void SetFloat(const String& key, float value) override { Call("SetFloat", {Value::Of(key), Value::Of(value)}); }
    void SetInt(const String& key, int32_t value) override { Call("SetInt", {Value::Of(key), Value::Of(value)}); }
    void DeleteAll() override { Call("DeleteAll"); }
    void DeleteKey(const String& key) override { Call("DeleteKey", {Value::Of(key)}); }
    void Save() override { Call("Save"); }

private:
    // The compiler can't check the method names or arguments against the Java class, so a mismatch
    // only shows at run time.
    static Value Call(const char* method, std::initializer_list<Value> arguments = {}) {
        return System::Device().Call(CloudHelper, method, arguments);
    }
};

// Reads act as if no key existed: after SetInt("a", 5), GetInt("a") still returns 0.
class EditorCloudStorage : public Implements<Object, ICloudStorage> {
public:
    bool IsExist(const String&) override { return false; }
    String GetString(const String&) override { return nullptr; }
    float GetFloat(const String&) override { return 0; }
    int32_t GetInt(const String&) override { return 0; }
    void SetString(const String&, const String&) override {}
    void SetFloat(const String&, float) override {}
    void SetInt(const String&, int32_t) override {}
    void DeleteAll() override {}
    void DeleteKey(const String&) override {}
    void Save() override {}
};

}

Ref<ICloudStorage> CloudStorageManager::Create() {
    try {
        System::Device().GetClass(CloudHelper);
    } catch (const DeviceException&) {
        return New<EditorCloudStorage>();
    }
    // Stands outside the try block, so a failure during initialization reaches the caller instead
    // of selecting the storage that keeps nothing.
    return New<CloudStorageAndroid>();
}

}
