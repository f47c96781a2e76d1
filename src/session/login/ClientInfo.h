#pragma once

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceData;
enum class LocalSettingState : int32_t;

VANTREL_ENUM(PlatformId, int32_t, Unknown = 0, Web = 1, iOS = 2, Android = 3, Standalone = 5, WebGL = 6)

/// Data about the device, the build and some settings. It is sent to the game server.
class ClientInfo : public Object {
    VANTREL_OBJECT(ClientInfo)

    /// An account on this device in one of the worlds.
    class UserInfo : public Object {
        VANTREL_OBJECT(UserInfo)
        int32_t ClusterId = 0;
        String UserSocialId;
    };

    ClientInfo();
    ClientInfo(const Ref<DeviceData>& device, const String& advertisingId);

    vantrel::PlatformId PlatformId = vantrel::PlatformId::Unknown;
    String PlatformVersion;
    String DeviceName;
    String DeviceCodeName;
    String DeviceAdvertisingId;
    String DeviceLocale;
    int32_t CoresCount = 0;
    String CpuName;
    String GpuName;
    int32_t GpuMemory = 0;
    int32_t DeviceMemory = 0;
    LocalSettingState AnimationEnabled = {};
    LocalSettingState HdEnabled = {};
    int32_t Fps = 0;
    List<Ref<UserInfo>> UserInfos;
    String DeviceUniqueIdentifier;
    String ClientVersion;
    int64_t ClientRevision = 0;
    int32_t IntroSceneGroup = 0;
    String InputUrl;
    bool NotificationTurnedOn = false;
    String ApplicationClientName;
    int32_t ScreenPixelsX = 0;  // this is the height, not the width
    int32_t ScreenPixelsY = 0;
    float DPIX = 0;
    float DPIY = 0;
    String UserAgent;

private:
    /// Adds the data that only the device's plugin can provide.
    void AskDevice(const Ref<DeviceData>& device);
};

}
