#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DeviceOSId, int32_t, None = 0, iOs = 1, Android = 2, WinStandalone = 3, WebGL = 4, Web = 5)

/// This device and this build, as the services are told of them.
class DeviceData : public Object {
    VANTREL_OBJECT(DeviceData)
    DeviceOSId DeviceType = DeviceOSId::None;
    String DeviceLocale;
    String OperatingSystem;
    String OsVersion;
    String Device;
    String DeviceCodeName;
    String PushNotificationsToken;
    String ApplicationClientName;
    String BuildTag;
    String BuildVersion;
    String AppClientVersion;
    bool UseNewManifest = true;
    String ModelAndProduct;
    String ApiLevel;
    String IncrementalVersion;
    String TexturesCompression;
    String AndroidId;
    String VersionCode;
    String AdvertiserIdentifier;
    String VendorIdentifier;

    /// As far as it can be told; an editor counts as the device it stands for.
    DeviceOSId GetOsType() const;
};

}
