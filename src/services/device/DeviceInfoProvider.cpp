/*
 * Collects data about the device and hands it out through one shared provider, which
 * DataProvider() creates on first use. On Android, most values come from static methods of a Java
 * class, and the advertising id and install information arrive later through a named receiver.
 * Initialize() sets the callbacks and starts those two requests, so it must run before
 * TrackUserSignIn() can report an id. If the sign-in comes before the id, the report is made up
 * for when the id arrives.
 */
#include "services/device/DeviceInfoProvider.h"

#include <sys/sysinfo.h>

#include <atomic>
#include <fstream>
#include <string>
#include <thread>

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Culture.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "json/JsonMain.h"
#include "system/Device.h"
#include "system/FileAccess.h"
#include "system/Files.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("DeviceInfoProviderAndroid");
constinit Logger ReceiverLog("DeviceNotificationsReceiver");

constexpr char TargetClassName[] = "com.orvandi.deviceinfo.DeviceInfo";
// The receiver is registered under this name, and the same name is passed to the Java methods as
// the address for their answers. Both uses must agree.
constexpr char ReceiverName[] = "DeviceNotificationsReceiver";

// Makes a null text visible in the log and distinguishes it from an empty one.
String OrNull(const String& text) { return text.IsNull() ? "<NULL>" : text; }

class GoogleAdvertisingInfo : public Object {
    VANTREL_OBJECT(GoogleAdvertisingInfo)
    String Id;
    bool LimitAdTrackingEnabled = false;
};
// The keys must match the JSON text that OnAdvertisingInfo() parses.
VANTREL_TYPE(GoogleAdvertisingInfo, Object,
    FIELD(Id, "Id"),
    FIELD(LimitAdTrackingEnabled, "isLAT"))

class DeviceNotificationsReceiver : public Object {
    VANTREL_OBJECT(DeviceNotificationsReceiver)
    Action<const String&> AdvertisingInfoReceived;
    Action<const String&> InstallInfoReceived;

    void OnAdvertisingInfoReceived(const String& json) {
        Take("Advertising Id received {0}", json, AdvertisingInfoReceived);
    }
    void OnInstallInfoReceived(const String& text) { Take("Install info received {0}", text, InstallInfoReceived); }

private:
    // Logs every payload, but passes on only those with content. A null or empty answer therefore
    // never reaches the JSON parser or the referrer callback.
    static void Take(std::string_view message, const String& payload, const Action<const String&>& handler) {
        ReceiverLog.InfoFormat(message, OrNull(payload));
        if (!String::IsNullOrEmpty(payload)) handler.SafeInvoke(payload);
    }
};
// The methods are registered by name because no code here calls them directly. Messages reach them
// through the receiver added to DeviceReceivers.
VANTREL_TYPE(DeviceNotificationsReceiver, Object,
    METHOD(OnAdvertisingInfoReceived),
    METHOD(OnInstallInfoReceived))

/// Returns the language of a locale, for example "pt" for "pt_BR". If the locale is unknown, returns the device's own
/// locale instead. Careful: this result also contains the country, for example "pt-BR".
String ParseLocaleName(const String& locale) {
    try {
        // Android separates language and country with an underscore, culture names with a hyphen:
        // "pt_BR" becomes "pt-BR", whose language is "pt".
        const auto result = Culture::Of(locale.Replace("_", "-").View()).Language;
        Log.InfoFormat("Culture name from {0} to {1}", locale, result);
        return result;
    } catch (const std::exception&) {
        Log.InfoFormat("Culture name exeption for {0}! Return CurrentCulture locale.", locale);
        return Culture::Device().Name;
    }
}

/// Reads the data about an Android device. Most of it comes from the Java class `TargetClassName`.
class DeviceInfoProviderAndroid : public Implements<Object, IDeviceInfoProvider> {
public:
    void Initialize(TrackUserSignInCallback trackUserSignIn, Action<const String&> referrerReceived) override {
        _trackUserSignIn = std::move(trackUserSignIn);
        _referrerReceived = std::move(referrerReceived);
        // A sign-in that lacked the id before this call no longer causes a late report.
        _adEarlyObtainFailed = false;
        auto receiver = New<DeviceNotificationsReceiver>();
        receiver->AdvertisingInfoReceived = {this, &DeviceInfoProviderAndroid::OnAdvertisingInfo};
        receiver->InstallInfoReceived = {this, &DeviceInfoProviderAndroid::OnInstallInfo};
        // The handlers are set and the receiver is registered before the requests start, so that
        // an early answer isn't lost.
        DeviceReceivers::Add(ReceiverName, receiver);
        _plugin.CallStaticMethod("RequestInstallInfo", {Value::Of(ReceiverName)});
        _plugin.CallStaticMethod("GetAdvertisingInfoAsync", {Value::Of(ReceiverName)});
    }

    Ref<MobileDeviceData> DeviceData() override {
        // The Java class is asked only once per provider. Later changes, for example of the
        // locale, don't show up in this object. Only the advertising id is still filled in
        // afterwards.
        if (_data) return _data;
        const auto text = [this](const char* method) { return _plugin.CallStaticMethod(method).To<String>(); };
        auto data = New<MobileDeviceData>();
        data->OperatingSystem = "Android";
        data->DeviceLocale = ParseLocaleName(text("GetLocale"));
        data->OsVersion = text("GetOsVersion");
        data->Device = text("GetModelFullName");
        data->DeviceCodeName = text("GetDevice");
        data->ApplicationClientName = text("GetBundleName");
        data->DeviceDataFolder = System::Files().DataFolder();
        data->ModelAndProduct = text("GetModelAndProduct");
        data->ApiLevel = text("GetApiLevel");
        data->IncrementalVersion = text("GetIncrementalVersion");
        data->AndroidId = text("GetAndroidId");
        data->VersionCode = text("GetVersionCode");
        data->UserAgent = text("GetUserAgent");
        data->DeviceSystemInfo = DeviceSystemInfo::Create(_plugin.CallStaticMethod("GetXDPI").To<float>(),
                                                          _plugin.CallStaticMethod("GetYDPI").To<float>());
        Log.InfoFormat(
            "Device info. OS: '{0}', locale: '{1}', OsVersion: '{2}', device: '{3}', device code name: '{4}', bundle "
            "name: '{5}', data folder: '{6}',model and product: '{7}', api level: '{8}', incremental version: '{9}', "
            "android id: '{10}', version code: '{11}', user agent: '{12}'.",
            data->OperatingSystem, data->DeviceLocale, data->OsVersion, data->Device, data->DeviceCodeName,
            data->ApplicationClientName, data->DeviceDataFolder, data->ModelAndProduct, data->ApiLevel,
            data->IncrementalVersion, data->AndroidId, data->VersionCode, data->UserAgent);
        // The device sends the advertising id separately. If it has already arrived, add it now. Otherwise
        // OnAdvertisingInfo() adds it later.
        if (_advertising) data->AdvertiserIdentifier = _advertising->Id;
        return _data = data;
    }

    // This method and the next two ask the Java class on every call, unlike DeviceData(), because
    // their answers can change while the program runs.
    bool NotificationsAreTurnedOn() override { return _plugin.CallStaticMethod("GetNotificationStatus").To<bool>(); }
    int32_t GetNetworkState() override { return _plugin.CallStaticMethod("GetNetworkState").To<int32_t>(); }
    String GetAndRemoveInputUrl() override { return _plugin.CallStaticMethod("GetInputUrl").To<String>(); }

    void TrackUserSignIn() override {
        Log.Info("GoogleAdvertising: Trying to restore Android advertising id");
        if (!_advertising || _advertising->Id.IsNull()) {
            // Remembers the missed report, so that OnAdvertisingInfo() calls this method again.
            _adEarlyObtainFailed = true;
            return Log.Warn("GoogleAdvertising: Failed to obtain advertising id just after SignIn");
        }
        Log.InfoFormat("GoogleAdvertising: Android advertising id is obtained just after SingIn. {0}",
                       _advertising->Id);
        const auto id = _advertising->Id.ToUpper();
        // Passes the id in two forms. For example, "ab12-cd34" gives "AID=AB12CD34" and
        // "AB12-CD34".
        _trackUserSignIn.SafeInvoke("AID=" + id.Replace("-", ""), id);
    }

private:
    void OnAdvertisingInfo(const String& json) {
        _advertising = JsonMain::FromJsonStr<GoogleAdvertisingInfo>(json);
        if (_advertising && _data) _data->AdvertiserIdentifier = _advertising->Id;
        // Without an earlier failed attempt there is nothing to make up for: the next sign-in
        // finds the id already stored.
        if (!_adEarlyObtainFailed) return;
        Log.Info("GoogleAdvertising: After all atempts of previous send");
        TrackUserSignIn();
    }
    void OnInstallInfo(const String& referrer) {
        Log.InfoFormat("Install by referred [data={0}]", referrer);
        _referrerReceived.SafeInvoke(referrer);
    }

    const AndroidCallsHelper _plugin{TargetClassName};
    // Null until the first call of DeviceData().
    Ref<MobileDeviceData> _data;
    // Null until the advertising information has arrived.
    Ref<GoogleAdvertisingInfo> _advertising;
    bool _adEarlyObtainFailed = false;
    TrackUserSignInCallback _trackUserSignIn;
    Action<const String&> _referrerReceived;
};

/// Used on computers, which don't have the Java class `TargetClassName`. Provides only the data folder, the processor,
/// the memory and the screen size. All other values are null, 0 or empty.
class DeviceInfoProviderStub : public Implements<Object, IDeviceInfoProvider> {
public:
    void Initialize(TrackUserSignInCallback, Action<const String&>) override {}
    // Builds a new object on each call, so it picks up the current screen size, unlike the Android
    // provider with its stored data.
    Ref<MobileDeviceData> DeviceData() override {
        auto data = New<MobileDeviceData>();
        data->DeviceDataFolder = System::Files().DataFolder();
        data->DeviceSystemInfo = DeviceSystemInfo::Create(0, 0);
        return data;
    }
    bool NotificationsAreTurnedOn() override { return false; }
    int32_t GetNetworkState() override { return -1; }
    String GetAndRemoveInputUrl() override { return ""; }
    void TrackUserSignIn() override {}
};

// The reference is created with new and never destroyed, so it stays valid while static objects
// are destroyed at the end of the program. Callers get the reference itself, which lets
// DataProvider() fill it and Reset() clear it.
Ref<IDeviceInfoProvider>& Provider() {
    static auto& provider = *new Ref<IDeviceInfoProvider>();
    return provider;
}

}

// Atomic, so that one thread can set the size while another one builds the device data.
static std::atomic<int32_t> screenWidth = 0, screenHeight = 0;

// Create() copies the size. Because DeviceInfoProviderAndroid keeps its first result, call this
// before the first DeviceData(), or that result holds the older size.
void DeviceSystemInfo::SetScreen(int32_t width, int32_t height) noexcept {
    screenWidth = width;
    screenHeight = height;
}

/// Returns the name of the processor, or an empty text if it isn't known. Reads it only once.
static const String& CpuNameOfMachine() {
    // This text is never destroyed, because other threads may use it while the program ends.
    static const auto& name = *new String([] {
        std::ifstream cpus("/proc/cpuinfo");
        // "model name : ABC 100" gives "ABC 100". Without a colon, find() returns npos, adding 1
        // wraps to 0, and the whole line is used. If the file can't be opened or has no such line,
        // the loop ends and the name is empty.
        for (std::string line; std::getline(cpus, line);)
            if (line.starts_with("model name")) return String(line.substr(line.find(':') + 1)).Trim();
        return String("");
    }());
    return name;
}

/// Only the plugin of an Android device knows the resolution, so it is 0 on a computer.
Ref<DeviceSystemInfo> DeviceSystemInfo::Create(float xdpi, float ydpi) {
    auto info = New<DeviceSystemInfo>();
    // The standard library returns 0 here if it can't tell the number of cores.
    info->CoresCount = static_cast<int32_t>(std::thread::hardware_concurrency());
    struct sysinfo machine;
    // totalram counts units of mem_unit bytes. The product is computed in 64 bits, because it can
    // exceed 32 bits: 2,097,152 units of 4,096 bytes are 8,589,934,592 bytes, and shifting by 20
    // gives 8192. If sysinfo() fails, DeviceMemory keeps its initial value.
    if (sysinfo(&machine) == 0)
        info->DeviceMemory = static_cast<int32_t>(uint64_t{machine.totalram} * machine.mem_unit >> 20);  // in MB
    info->CpuName = CpuNameOfMachine();
    info->ScreenWidth = screenWidth;
    info->ScreenHeight = screenHeight;
    info->Xdpi = xdpi;
    info->Ydpi = ydpi;
    return info;
}

/// Returns the object that provides the device's data. The first call creates it: `DeviceInfoProviderAndroid` if the
/// device has the Java class `TargetClassName`, and `DeviceInfoProviderStub` otherwise, for example on a computer.
Ref<IDeviceInfoProvider> DeviceManager::DataProvider() {
    auto& provider = Provider();
    if (provider) return provider;
    // Only a DeviceException selects the stub. Any other exception goes to the caller and leaves
    // the provider empty, so the next call tries again.
    try {
        System::Device().GetClass(TargetClassName);  // throws if the device doesn't have this class
        provider = New<DeviceInfoProviderAndroid>();
    } catch (const DeviceException&) {
        provider = New<DeviceInfoProviderStub>();
    }
    return provider;
}

// Returns the id in upper case, or null as long as none has arrived. The first call may also
// create the provider and collect all the device data.
String DeviceManager::AdvertisingId() {
    const auto id = DataProvider()->DeviceData()->AdvertiserIdentifier;
    return String::IsNullOrEmpty(id) ? String() : id.ToUpper();
}

void DeviceManager::SetLaunchParamsReceiver(const String& receiverObjectName, const String& receiverMethod) {
    // Uses its own helper instead of DataProvider(), so it works without creating a provider. It
    // does nothing if the Java class doesn't exist.
    const AndroidCallsHelper plugin(TargetClassName);
    if (plugin.Exists())
        plugin.CallStaticMethod("SetLaunchParamsReceiver", {Value::Of(receiverObjectName), Value::Of(receiverMethod)});
}

// The stored data, the advertising id and the callbacks belong to the old provider. The next
// DataProvider() creates a new one, which needs Initialize() again.
void DeviceManager::Reset() { Provider() = nullptr; }

}
