#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/settings/DeviceData.h"

namespace vantrel {

/// The device's hardware and screen. Unknown values are 0 or empty.
class DeviceSystemInfo : public Object {
public:
    int32_t CoresCount = 0;
    String CpuName = "";
    String GpuName = "";
    String GpuVendorName = "";
    int32_t GpuMemory = 0;     // in MB
    int32_t DeviceMemory = 0;  // in MB
    int32_t ScreenHeight = 0;
    int32_t ScreenWidth = 0;
    float Xdpi = 0;
    float Ydpi = 0;

    /// Returns the data that the operating system provides, and the screen size from SetScreen(). `xdpi` and `ydpi` are
    /// the resolution of the screen in dots per inch, or 0 if it is unknown.
    static Ref<DeviceSystemInfo> Create(float xdpi, float ydpi);
    /// Sets the screen size in pixels for later calls of Create(). Call this before the login, which sends the size to
    /// the server.
    static void SetScreen(int32_t width, int32_t height) noexcept;
};

/// All known data about the device. It is read only once, except for the advertising id, which arrives later.
class MobileDeviceData : public Object {
public:
    DeviceOSId DeviceType = DeviceOSId::None;
    String DeviceLocale;
    String OperatingSystem;
    String OsVersion;
    String Device;
    String DeviceCodeName;
    String PushNotificationsToken;
    String ApplicationClientName;
    String DeviceDataFolder;
    String DeviceUniqueIdentifier;
    String UserAgent;
    String AdvertiserIdentifier;
    Ref<vantrel::DeviceSystemInfo> DeviceSystemInfo;
    String ModelAndProduct;
    String ApiLevel;
    String IncrementalVersion;
    String AndroidId;
    String VersionCode;
    String VendorIdentifier;
};

class IDeviceInfoProvider : public Interface {
public:
    /// A callback for the advertising id. Its first argument contains the id as a URL parameter, such as "AID=1A2B".
    /// The second argument is only the id.
    using TrackUserSignInCallback = Action<const String&, const String&>;

    virtual void Initialize(TrackUserSignInCallback trackUserSignIn, Action<const String&> referrerReceived) = 0;
    virtual Ref<MobileDeviceData> DeviceData() = 0;
    virtual bool NotificationsAreTurnedOn() = 0;
    /// Returns the type of the network connection as a number of the enum `NetworkState`, for example 1 for Wi-Fi.
    /// Returns -1 without a connection, and always on a computer.
    virtual int32_t GetNetworkState() = 0;
    /// Returns the URL of the link with which the player has opened the game, and then forgets it. So later calls
    /// return an empty text.
    virtual String GetAndRemoveInputUrl() = 0;
    /// Passes the advertising id to the callback `trackUserSignIn` of Initialize() as soon as the id is known.
    virtual void TrackUserSignIn() = 0;
};

/// Gives access to the data about this device. Use this class only on the main thread.
class DeviceManager {
public:
    static Ref<IDeviceInfoProvider> DataProvider();
    /// Returns the advertising id in upper case, as the servers expect it. Returns null if the device hasn't sent it
    /// yet.
    static String AdvertisingId();
    /// Asks the device to send the launch parameters, such as the link that has opened the game. The device sends them
    /// as JSON to the method `receiverMethod` of an object that was registered with DeviceReceivers::Add(). Does
    /// nothing on a computer.
    static void SetLaunchParamsReceiver(const String& receiverObjectName, const String& receiverMethod);
    /// Only for tests. Removes the provider, so that DataProvider() creates a new one.
    static void Reset();
};

}
