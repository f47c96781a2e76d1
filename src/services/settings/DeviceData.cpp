/*
 * Registers the fields of the device data under short names and derives the operating system from
 * them.
 */
#include "services/settings/DeviceData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(DeviceData, Object,
    FIELD(DeviceType, "ot"),
    FIELD(DeviceLocale, "l"),
    FIELD(OperatingSystem, "os"),
    FIELD(OsVersion, "ov"),
    FIELD(Device, "d"),
    FIELD(DeviceCodeName, "dn"),
    FIELD(PushNotificationsToken, "t"),
    FIELD(ApplicationClientName, "bn"),
    FIELD(BuildTag, "bt"),
    FIELD(BuildVersion, "bv"),
    FIELD(AppClientVersion, "cv"),
    FIELD(UseNewManifest, "nm"),
    FIELD(ModelAndProduct, "mp"),
    FIELD(ApiLevel, "al"),
    FIELD(IncrementalVersion, "iv"),
    FIELD(TexturesCompression, "tc"),
    FIELD(AndroidId, "an"),
    FIELD(VersionCode, "vc"),
    FIELD(AdvertiserIdentifier, "ai"),
    FIELD(VendorIdentifier, "vi"))

DeviceOSId DeviceData::GetOsType() const {
    // A known DeviceType takes precedence, and the text is searched only for None. "Windows
    // Editor" then gives Android, and "Windows" gives None. The search is case-sensitive, and a
    // null text counts as empty.
    if (DeviceType != DeviceOSId::None) return DeviceType;
    return OperatingSystem.ViewOrEmpty().find("Editor") != std::string_view::npos ? DeviceOSId::Android
                                                                                  : DeviceOSId::None;
}

}
