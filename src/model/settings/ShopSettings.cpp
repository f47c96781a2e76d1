#include "model/settings/ShopSettings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(AutoHideTroopsSettingInterval, Object,
    FIELD(Enabled, "e"),
    FIELD(AbTestEnabled, "a"),
    FIELD(StartDate, "s"),
    FIELD(EndDate, "g"))

VANTREL_TYPE(TradingOfferSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(TradingOfferLimit, "o"),
    FIELD(TradingCapacityLimit, "c"),
    FIELD(OfferObsoleteTimeoutDays, "t"))

VANTREL_TYPE(ClanPurchaseSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(MinCountForBatchOpen, "mo"))

VANTREL_TYPE(ProductsVisibleSettings, Object,
    FIELD(DeviceTypes, "t"),
    FIELD(Period, "p"),
    FIELD(Value, "v"),
    FIELD(Count, "c"))

template <class T>
T BlackMarketSettings::Number(std::string_view keyStart) const {
    const String value = GetValue(keyStart);
    T number;
    return !value.IsNull() && TryParse(value.View().substr(0, value.View().find(':')), number) ? number : T{};
}
template int32_t BlackMarketSettings::Number(std::string_view) const;
template double BlackMarketSettings::Number(std::string_view) const;

/// Returns true if all new troops of this player automatically go to the bunker. The server sends periods for this
/// feature. It is enabled if the player has registered during one of them.
bool ShopSettings::IsAutohideTroopsEnabled(int64_t userId, DateTime userRegTime) const {
    if (!_autohideTroopsSettings) return false;
    const auto interval = _autohideTroopsSettings.FirstOrDefault(
        [userRegTime](const auto& each) { return each->StartDate < userRegTime && userRegTime < each->EndDate; });
    // During an A/B test, only players with an even id have the feature.
    return interval && (interval->Enabled || (interval->AbTestEnabled && userId % 2 == 0));
}

bool VipSettings::IsEnabled(const UserReadGuard& user) const { return Enabled && user.RawGameData()->VipData; }

/// The server lists the phone platforms on which gift codes are possible. On other platforms, they are always possible.
bool GiftSettings::IsEnabled() const {
    constexpr int32_t IosPlatform = 2, AndroidPlatform = 3;  // the server's numbers for the platforms
    const auto isOn = [this](int32_t platform) {
        return _enabledOnPlatforms && _enabledOnPlatforms.Contains(platform);
    };
    switch (AppModel::Settings().Device()->DeviceType) {
    case DeviceOSId::Android: return isOn(AndroidPlatform);
    case DeviceOSId::iOs: return isOn(IosPlatform);
    default: return true;
    }
}

}
