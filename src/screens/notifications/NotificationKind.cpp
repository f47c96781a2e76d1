#include "screens/notifications/NotificationKind.h"

#include <map>
#include <typeindex>

#include "base/text/Utf16.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/notifications/TopNotificationPopupContext.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

void NotificationStatesHistory::Add(const UserReadGuard& user, const Ref<BaseNotification>& notification) {
    const auto now = user.Normalization().Time();
    if (!_states.empty() && _states.back().LastDisplayTime + CacheExistence <= now) _states.clear();
    _states.push_back({notification, now});
}

bool NotificationStatesHistory::WasShownWithin(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                                               int32_t seconds) const {
    const auto since = user.Normalization().Time() - TimeSpan::FromSeconds(seconds);
    return std::any_of(_states.begin(), _states.end(), [&](const NotificationState& state) {
        return state.LastDisplayTime > since && state.Notification->HasSameType(user, notification);
    });
}

bool NotificationStatesHistory::WasLast(const UserReadGuard& user, const Ref<BaseNotification>& notification) const {
    return !_states.empty() && _states.back().LastDisplayTime + StateRelevance > user.Normalization().Time() &&
           notification->HasSameType(user, _states.back().Notification);
}

static std::map<std::type_index, const NotificationKind*>& Kinds() {
    static std::map<std::type_index, const NotificationKind*> kinds;
    return kinds;
}

NotificationKind::NotificationKind(const std::type_info& notification) {
    if (!Kinds().emplace(notification, this).second)
        throw InvalidOperationException(Format("Method for {0} has already been added", notification.name()));
}

const NotificationKind* NotificationKind::Of(const BaseNotification& notification) {
    // Source files register their kinds with `VANTREL_NOTIFICATION_KINDS`. The first call creates all of them.
    [[maybe_unused]] static const bool areKindsMade = [] {
        for (const auto* maker : Registered<NotificationKindsMaker>()) maker->Make();
        return true;
    }();
    const auto found = Kinds().find(typeid(notification));
    return found == Kinds().end() ? nullptr : found->second;
}

float NotificationBanner::ReadingTime() const {
    constexpr float SecondsPerLetter = 0.08f, SecondsPerReward = 0.5f;
    return SecondsPerLetter * static_cast<float>(Utf16::Length(Text)) +
           SecondsPerReward * static_cast<float>(Rewards ? Rewards.Count() : 0);
}

/// Decides whether to show a banner now, later or never. Some banners wait while the player is busy or uses a screen
/// that the banner would disturb. Others are dropped, because they are only interesting immediately.
NotificationDisplayState BannerKind::GetDisplayState(const UserReadGuard& user,
                                                     const Ref<BaseNotification>& notification,
                                                     const NotificationStatesHistory& history,
                                                     const NotificationScreen& screen) const {
    using enum NotificationDisplayState;
    if (!user.Notifications().IsEnabled()) return Never;
    if (screen.IsBusy) return _rule.WaitsWhileBusy ? Later : Never;
    const bool wouldDisturb = screen.OpenedForm && _rule.Forbidden.Contains(*screen.OpenedForm);
    if (wouldDisturb) return _rule.WaitsForForm ? Later : Never;
    return history.WasShownWithin(user, notification, _rule.DisplayInterval) ? Never : Now;
}

/// Shows the banner at the top of the screen. Returns false if the banner has no text. This means that there is nothing
/// to announce, for example because the player has already read the report.
bool BannerKind::OpenView(const UserReadGuard& user, const Ref<BaseNotification>& notification,
                          Action<> onFinished) const {
    auto banner = _get(user, *notification);
    if (String::IsNullOrEmpty(banner.Text)) return false;
    AppViewModel::Notifications()->Open(New<TopNotificationState>(std::move(banner), std::move(onFinished)));
    return true;
}

/// The player has seen the banner of `shown`. Returns true if the banner of `other` has the same text, so that it can
/// be dropped. Banners with rewards are never dropped, even if their texts are the same.
bool BannerKind::HasSameContent(const UserReadGuard& user, const BaseNotification& shown,
                           const BaseNotification& other) const {
    if (Of(other) != this) return false;
    const auto first = _get(user, shown), second = _get(user, other);
    return first.Text == second.Text && first.Rewards.IsNullOrEmpty() && second.Rewards.IsNullOrEmpty();
}

NotificationBanner BannerKind::GetBanner(const char* key, const char* picture) {
    return {.Text = Localized(key), .Picture = picture};
}
}
