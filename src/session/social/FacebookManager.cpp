/*
 * Holds the game's view of the player's Facebook account: login state, profile, permissions,
 * friends and invitations. Commands load this data from Facebook and pass it to the setters, while
 * the getters answer from it or ask the SDK for the user id and token. People's data goes into the
 * shared cache `Notes`, and the friend list keeps ids that point into it. The time of the last
 * invitation is kept in the local settings instead.
 */
#include "session/social/FacebookManager.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/settings/SettingsManager.h"
#include "session/social/FacebookAccountInfo.h"
#include "system/Clock.h"

namespace vantrel {

namespace {

constinit Logger Log("FacebookManager");

constexpr char FbLastInvitationDateKey[] = "FacebookManager.FbLastInvitationDate";
/// The time of the last invitation is stored as a 64-bit number. The lower 62 bits are ticks in UTC, and the two
/// highest bits are flags. SetInvitationDate() sets only the flag `LocalTimeMark`. It means that the time should be
/// converted to local time after reading.
constexpr uint64_t LocalTimeMark = uint64_t{1} << 63;
constexpr uint64_t TicksMask = (uint64_t{1} << 62) - 1;

IFacebookSdk& Sdk() { return Service<FacebookPluginWrapper>()->Sdk(); }

}

FacebookManager::FacebookManager() noexcept = default;
FacebookManager::~FacebookManager() = default;

void FacebookManager::SetIsInitialized() {
    _isInitialized = true;
    OnInit.Enqueue();
    // Empties the member before the actions run, so that none of them can run again on a later
    // call.
    std::exchange(_afterInit, nullptr).SafeInvoke();
}

void FacebookManager::PerformAfterInit(const Action<>& action) {
    if (Sdk().IsInitialized())
        action();
    else
        _afterInit += action;
}

void FacebookManager::SetLoginState(bool isLoggedIn) {
    // `exchange` returns the old state, so the event is queued only on a real change. Setting true
    // twice queues it once.
    if (_isLoggedIn.exchange(isLoggedIn) != isLoggedIn) OnLogInOut.Enqueue();
}

String FacebookManager::UserId() const { return Sdk().UserId(); }

bool FacebookManager::IsConnected() const {
    if (!_isLoggedIn) return false;
    const auto user = AppModel::Auth().GetCurrent();
    // A Facebook login alone isn't enough: the current game account must be linked to the same
    // Facebook user. With a different Facebook user, the result is false.
    return user && user->FacebookCredentials && user->FacebookCredentials->UserId == UserId();
}

Ref<FacebookCredentials> FacebookManager::CreateCredentials() const {
    if (!_isLoggedIn) return nullptr;
    auto credentials = New<FacebookCredentials>();
    credentials->AccessToken = Sdk().Token();
    credentials->UserId = Sdk().UserId();
    return credentials;
}

void FacebookManager::UpdateAccount(const Ref<FacebookAccountInfo>& info) {
    // Replaces the permissions too, because they are part of the account info. `info` must not be
    // null.
    _accountInfo = info;
    Notes->Update(*info);
}

Ref<FacebookPermissions> FacebookManager::Permissions() const {
    return _accountInfo ? _accountInfo->Permissions : nullptr;
}

void FacebookManager::SetPermissions(const Ref<FacebookPermissions>& permissions) {
    if (!permissions) return;
    // Permissions can arrive before the profile, so `_accountInfo` may contain nothing but
    // permissions.
    if (!_accountInfo) _accountInfo = New<FacebookAccountInfo>();
    _accountInfo->Permissions = permissions;
}

bool FacebookManager::HasPermission(const String& key) const {
    const auto permissions = Permissions();
    return permissions && permissions->HasPermission(key);
}

List<String> FacebookManager::GetPermissionsList() const {
    const auto permissions = Permissions();
    return permissions ? permissions->GetPermissionsList() : List<String>::New();
}

List<Ref<const FacebookNote>> FacebookManager::Friends() const {
    // Null means that no friends have been set since the start or since Clear(). An empty list
    // means that there are none.
    if (!_friendIds) return nullptr;
    return _friendIds.Select([&](int64_t id) { return (*Notes)[id]; });
}

void FacebookManager::SetFriends(const List<Ref<FacebookNote>>& friends) {
    Notes->Update(friends);
    _friendIds = friends.Select(&FacebookNote::Id);
}

void FacebookManager::SetInvitesList(const Dictionary<int32_t, Ref<FacebookRequest>>& requests) {
    Invites = requests.Select([](const auto& item) {
        // Each request needs a sender. ProcessInvitesList() ensures this by dropping invitations
        // without `From`.
        return ViralityInvite{.ToCluster = item.Key, .FromFacebookId = item.Value->From->Id};
    });
}

/// Also returns true if the stored time is damaged.
bool FacebookManager::CheckInvitationDate() const {
    const auto& local = AppModel::Settings().Local;
    if (!local.IsExist(FbLastInvitationDateKey)) return true;
    const auto stored = local.GetString(FbLastInvitationDateKey);
    int64_t ticksAndFlags = 0;
    const bool isNumber = TryParse(stored.ViewOrEmpty(), ticksAndFlags);
    // Remove the two flags. They aren't needed, because the time is always converted to local time below.
    const auto ticks = static_cast<int64_t>(ticksAndFlags & TicksMask);
    // The check against `MaxTicks` is needed even after masking, since 62 bits can hold larger
    // numbers.
    if (!isNumber || ticks > DateTime::MaxTicks) {
        Log.WarnFormat("Cannot parse DateTime long from settings\nValue: '{0}'", stored);
        return true;
    }
    const auto lastInvitation = DateTime(ticks, DateTimeKind::Utc).ToLocalTime();
    // The limit is a calendar day, not 24 hours. After an invitation on 5 March at 23:50 local
    // time, the result becomes true just after 0:00 on 6 March.
    const auto nextMidnight = lastInvitation.AddDays(1).Date();
    return System::Clock().Now() > nextMidnight;
}

void FacebookManager::SetInvitationDate() {
    auto& local = AppModel::Settings().Local;
    const auto ticks = static_cast<uint64_t>(System::Clock().UtcNow().Ticks());
    // The flag is the sign bit, so the stored text is a negative number. CheckInvitationDate()
    // therefore parses it as signed and then masks the flag away.
    local.SetString(FbLastInvitationDateKey, vantrel::ToString(static_cast<int64_t>(ticks | LocalTimeMark)));
    local.Save();
}

void FacebookManager::Clear() {
    _accountInfo = nullptr;
    _friendIds = nullptr;
    Notes->Clear();
}

}
