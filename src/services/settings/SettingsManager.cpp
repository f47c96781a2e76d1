#include "services/settings/SettingsManager.h"

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/GetOrCreate.h"
#include "base/Guid.h"
#include "base/Number.h"
#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameCluster.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsExtensions.h"
#include "system/Clock.h"

namespace vantrel {

VANTREL_MANAGER(Settings, SettingsManager, .OnInit = &SettingsManager::Refresh, .OnResume = &SettingsManager::Refresh,
                .OnStop = &SettingsManager::Refresh)

namespace {

constexpr const char* CultureKey = "GameCultureKey";
constexpr const char* AgreementKey = "UserAgreementTokenKey";
constexpr const char* FirstLaunchKey = "FirstLaunchDate";
constexpr const char* TicketsKey = "CreatedTicketsIds";

using TicketsByUser = Dictionary<String, List<String>>;

/// Returns the ids of the support tickets by player. Returns null if there are no tickets or if they can't be read.
TicketsByUser ReadTickets(LocalSettings& settings) {
    return SettingsExtensions::Get<TicketsByUser>(settings, TicketsKey, /*deleteIfBroken=*/false);
}

}

void SettingsManager::SetNumber(const String& key, int32_t value) {
    Local.SetInt(key, value);
    Local.Save();
}

void SettingsManager::SetText(const String& key, const String& value) {
    Local.SetString(key, value);
    Local.Save();
}

void SettingsManager::SetUserAgreementToken(Ref<const vantrel::UserAgreementToken> token) {
    _agreementToken.Store(std::move(token));
    MainThread::Enqueue("SettingsManager.TrySaveUserAgreementToken",
                        {this, &SettingsManager::TrySaveUserAgreementToken});
}

void SettingsManager::TrySaveUserAgreementToken() {
    if (const auto token = UserAgreementToken()) SettingsExtensions::Set(Local, AgreementKey, token);
}

void SettingsManager::TryDeleteUserAgreementToken(const String& token) {
    const auto current = UserAgreementToken();
    if (!current || current->Token != token) return;
    Local.DeleteKey(AgreementKey);
    Local.Save();
}

void SettingsManager::Refresh() {
    // If the stored token is damaged, delete it. The player must then accept the terms of use again.
    if (auto token =
            SettingsExtensions::Get<vantrel::UserAgreementToken>(Local, AgreementKey, /*deleteIfBroken=*/true))
        _agreementToken.Store(std::move(token));
}

/// In "vc7 v150 um12 12 c03:s01:en", the installed package has version 7 and the client has version 150. The player has
/// the account "um12" and the id 12. The player's data is in the world (`cluster`) 3 on server (segment) 1, and the
/// language of this world is English. Leaves out what isn't known yet.
String SettingsManager::ToUserInfoString() const {
    const auto device = Device();
    if (!device) return " -";  // nothing is known yet
    const String prefix =
        String::IsNullOrEmpty(device->VersionCode) ? String("") : Format("vc{0} ", device->VersionCode);
    const auto server = GameServer();
    if (!server) return prefix + " --";  // the game server isn't known yet
    const auto credentials = server->Credentials();
    const String base = Format("{0}v{1} {2}", prefix, credentials->ClientVersion, credentials->UserSocialId);
    const auto cluster = AppModel::Auth().GetCurrentCluster();
    if (!cluster) return base;
    if (!credentials->UserId) return Format("{0} c{1:00}:{2}", base, cluster->Id, cluster->Locale);
    return Format("{0} {1} c{2:00}:s{3:00}:{4}", base, credentials->UserId, cluster->Id, server->SegmentId(),
                  cluster->Locale);
}

const Culture& SettingsManager::GetDeviceCulture() {
    if (AppModel::IsActive()) {
        const auto& culture = LanguageHelper::GetCultureInfo(GameServer()->Credentials()->Locale.ViewOrEmpty());
        SaveLocale(culture);
        return culture;
    }
    String locale = Local.GetString(CultureKey);
    if (String::IsNullOrEmpty(locale)) {
        const auto device = Device();
        locale = device ? device->DeviceLocale : Culture::Device().Name;
    }
    return LanguageHelper::GetCultureInfo(locale.ViewOrEmpty());
}

void SettingsManager::SaveLocale(const Culture& culture) {
    if (Local.GetString(CultureKey) != culture.Language) SetText(CultureKey, culture.Language);
}

void SettingsManager::SaveDeviceLocale(const String& locale) {
    GameServer()->UpdateLocale(locale);
    SaveLocale(LanguageHelper::GetCultureInfo(locale.ViewOrEmpty()));
}

List<Language> SettingsManager::GetEnabledLanguages() const {
    if (!DisabledLanguages) return LanguageHelper::GetEnabledLanguages();
    return LanguageHelper::Languages().Where(
        [&](Language language) { return !DisabledLanguages.Contains(LanguageHelper::ToLocale(language)); });
}

LocalSettingState SettingsManager::GetHdModeLocalState() const {
    const auto chosen = HdModeEnabled();
    if (chosen == SettingState::Enabled) return LocalSettingState::TurnOn;
    if (chosen != SettingState::Undefined) return LocalSettingState::TurnOff;
    return HdModeAllowed() == SettingState::Enabled ? LocalSettingState::Enabled : LocalSettingState::Disabled;
}

/// Animations are always off on devices with too little memory. The first call stores the default value.
SettingState SettingsManager::AnimationEnabled() {
    if (AnimationBlocked) return SettingState::Disabled;
    auto state = State("AnimationEnabled");
    if (state == SettingState::Undefined) {
        state = DefaultAnimationValue ? SettingState::Enabled : SettingState::Disabled;
        SetState("AnimationEnabled", state);
    }
    return state;
}

void SettingsManager::SetAnimationEnabled(SettingState state) {
    Local.SetInt("AnimationStateWasChangedKey", 1);
    SetState("AnimationEnabled", state);
}

LocalSettingState SettingsManager::GetAnimationLocalState() {
    if (AnimationBlocked) return LocalSettingState::Disabled;
    if (!AnimationStateWasChanged()) return LocalSettingState::Enabled;
    return AnimationEnabled() == SettingState::Enabled ? LocalSettingState::TurnOn : LocalSettingState::TurnOff;
}

void SettingsManager::SetAverageFps(int32_t fps) {
    if (!fps) return;
    const int32_t stored = AverageFps();
    // Don't save here. This is called during the game, and writing to the disk would delay a frame. The next save
    // includes the value.
    Local.SetInt("AverageFps", stored ? (fps + stored) / 2 : fps);
}

int32_t SettingsManager::IntroGroup() const { return Local.IsExist("IntroGroup") ? Local.GetInt("IntroGroup") : -1; }

/// At the first launch, stores the time. `AdvertisingManager` counts how often the game is started on the first day, so
/// this also sets the counter to 0.
DateTime SettingsManager::GetFirstLaunchDate() {
    // The time is stored as a number of ticks. The highest bit of the number is set, which means that the time is local
    // and not UTC. Remove this bit to get the ticks.
    constexpr int64_t LocalTimeBit = INT64_MIN;
    int64_t stored;
    if (TryParse(Local.GetString(FirstLaunchKey), stored) && (stored & ~LocalTimeBit) <= DateTime::MaxTicks)
        return DateTime(stored & ~LocalTimeBit, DateTimeKind::Local);
    const DateTime now = System::Clock().Now();
    Local.SetString(FirstLaunchKey, vantrel::ToString(now.Ticks() | LocalTimeBit));
    SetDaySessionCount(0);
    return now;
}

String SettingsManager::DeviceGuid() {
    String guid = Local.GetString("DeviceGuidKey");
    if (String::IsNullOrEmpty(guid)) {
        guid = Guid::NewGuid().ToString();
        SetText("DeviceGuidKey", guid);
    }
    return guid;
}

Dictionary<String, int32_t> SettingsManager::TicketsReadInformation() const {
    const auto information =
        SettingsExtensions::Get<Dictionary<String, int32_t>>(Local, "KnownPostsIds", /*deleteIfBroken=*/false);
    return information ? information : Dictionary<String, int32_t>::New();
}

void SettingsManager::SetTicketsReadInformation(const Dictionary<String, int32_t>& information) {
    if (information) SettingsExtensions::Set(Local, "KnownPostsIds", information);
}

Dictionary<String, int64_t> SettingsManager::CreatedTicketsType() const {
    const auto types =
        SettingsExtensions::Get<Dictionary<String, int64_t>>(Local, "TicketsCreatedType", /*deleteIfBroken=*/false);
    return types ? types : Dictionary<String, int64_t>::New();
}

void SettingsManager::SetCreatedTicketsType(const Dictionary<String, int64_t>& types) {
    if (types) SettingsExtensions::Set(Local, "TicketsCreatedType", types);
}

String SettingsManager::GetUniqueKeyForUser(int64_t userId) {
    return userId == IdOfNotRegisteredUser ? String("0")
                                           : Format("{0}_{1}", userId, AppModel::Auth().GetCurrentClusterId());
}

List<String> SettingsManager::GetTicketsCreatedByUser() const {
    const auto tickets = ReadTickets(Local);
    return tickets ? tickets.GetValueOrDefault(GetUniqueKeyForUser(AppModel::UserId())) : List<String>();
}

void SettingsManager::AddTicketCreatedByUser(const String& ticketId) {
    auto tickets = ReadTickets(Local);
    if (!tickets) tickets = TicketsByUser::New();
    GetOrCreate(tickets, GetUniqueKeyForUser(AppModel::UserId())).Add(ticketId);
    SettingsExtensions::Set(Local, TicketsKey, tickets);
}

void SettingsManager::MigrateTicketsFromNotRegisteredUser() {
    const int64_t userId = AppModel::UserId();
    if (userId == IdOfNotRegisteredUser) return;
    auto tickets = ReadTickets(Local);
    const String keyWithoutAccount = GetUniqueKeyForUser(IdOfNotRegisteredUser);
    if (!tickets || !tickets.ContainsKey(keyWithoutAccount)) return;
    if (const auto moved = tickets[keyWithoutAccount])
        GetOrCreate(tickets, GetUniqueKeyForUser(userId)).AddRange(moved);
    tickets.Remove(keyWithoutAccount);
    SettingsExtensions::Set(Local, TicketsKey, tickets);
}

}
