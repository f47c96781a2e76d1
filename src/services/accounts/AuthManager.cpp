#include "services/accounts/AuthManager.h"

#include "base/Clone.h"
#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/StaticEvent.h"
#include "core/settings/BuildSettings.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "services/accounts/AccountStore.h"
#include "services/accounts/ClientData.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameCluster.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "system/Digest.h"

namespace vantrel {

VANTREL_MANAGER(Auth, AuthManager, .OnInit = &AuthManager::Initialize)

namespace {

constinit Logger Log("AuthManager");

constexpr char StateKey[] = "AuthManager.State";
constexpr char ClientDataKey[] = "AuthenticateCmd_ClientDataKey";
constexpr int32_t MaxSuccessfulLogins = 10;

/// Converts an account that an older version has stored. Returns null if it contains nothing to log in with.
Ref<DeviceUser> FromOldForm(const AuthServerUserCredentials& old) {
    auto user = New<DeviceUser>();
    if (old.SocialId && !old.AuthSecurityKey.IsNull()) {
        user->Credentials = New<PrimaryCredentials>();
        user->Credentials->Id = *old.SocialId;
        user->Credentials->AuthKey = old.AuthSecurityKey;
    }
    if (!old.Email.IsNull() && !old.Password.IsNull()) {
        user->GlobalCredentials = New<GlobalAuthCredentials>();
        user->GlobalCredentials->Email = old.Email;
        // The login needs the SHA-512 hash of the text that older versions stored.
        user->GlobalCredentials->Password = DigestHex(DigestKind::Sha512, old.Password);
    }
    return user->Credentials || user->GlobalCredentials ? user : nullptr;
}

/// The oldest versions stored up to two accounts: the guest account, and the account with which the player has logged
/// in (`authorized`). Either of them can be null. Newer versions store the accounts separately for each world of the
/// game. Returns the two accounts in this new form, as the accounts of one world.
Ref<ClusterBlock> Combine(const Ref<AuthServerUserCredentials>& guest,
                          const Ref<AuthServerUserCredentials>& authorized) {
    auto block = New<ClusterBlock>();
    if (guest && guest->SocialId) {
        block->Guest = New<DeviceUser>();
        block->Guest->Credentials = New<PrimaryCredentials>();
        block->Guest->Credentials->Id = *guest->SocialId;
        block->Guest->Credentials->AuthKey = guest->AuthSecurityKey;
    }
    if (authorized) {
        const bool hasEmail = !authorized->Email.IsNull() && !authorized->Password.IsNull();
        // `authorized` and `guest` can be the same account. Then convert it only once, as the guest account.
        const bool isGuest = block->Guest && !hasEmail && !authorized->AuthSecurityKey.IsNull() &&
                             authorized->SocialId == block->Guest->Credentials->Id;
        if (!isGuest) block->NonGuest = FromOldForm(*authorized);
    }
    return block;
}

/// The oldest versions stored the list of successful logins in another form (`Accounts`). Converts this list.
void ConvertLogins(ClientData& data) {
    if (!data.LastSuccessfulLogins) {
        data.LastSuccessfulLogins = List<Ref<DeviceUser>>::New();
        if (data.Accounts)
            for (const auto& account : data.Accounts)
                if (const auto user = FromOldForm(*account)) data.LastSuccessfulLogins.Add(user);
    }
    data.Accounts = nullptr;
}

Ref<DeviceAuthState> LoadState(const String& key) {
    auto state = AccountStore::Get<DeviceAuthState>(key);
    if (!state) return nullptr;
    if (!state->ClusterIdToBlock) state->ClusterIdToBlock = Dictionary<int32_t, Ref<ClusterBlock>>::New();
    return state;
}

}

AuthManager::AuthManager() noexcept = default;
AuthManager::~AuthManager() = default;

/// Also forgets the accounts of the last session. If the loading fails, the next login tries again.
void AuthManager::Initialize() {
    MainThread::CheckCurrent();
    SetIsAuthenticated(false);
    {  // Load() needs the lock too, so release it before.
        const std::lock_guard lock(_mutex);
        _isLoaded = false;
        _state = _stored = nullptr;
        _clientData = New<vantrel::ClientData>();
    }
    Guarded(Log, "Failed to read the accounts", [this] { Load(); });
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::CheckCredentials);
}

/// If this version of the game hasn't stored any accounts for this login server, takes over the accounts that an older
/// version has stored.
void AuthManager::Load() {
    MainThread::CheckCurrent();
    const std::lock_guard lock(_mutex);
    const auto login = AppModel::Settings().Login();
    const auto server = login ? login->Name : String("");
    if (_isLoaded && server == _server) return;
    _isLoaded = false;
    _state = _stored = nullptr;  // reset these first, in case the new data can't be read
    _server = server;
    _state = LoadState(KeyOf(StateKey));
    const bool isFirstTime = !_state;
    if (isFirstTime) _state = LoadState(OldKeyOf(StateKey));
    if (!_state && login && !login->IsForTrials) _state = Migrate();
    _stored = Clone(_state);
    // Store the accounts of the older version in the new form. If this fails, the next start tries it again, because
    // the old data isn't deleted.
    if (isFirstTime && _state)
        Guarded(Log, "Failed to store the accounts of an older version", [this] { StoreState(); });
    LoadClientData();
    _isLoaded = true;
}

String AuthManager::KeyOf(const char* record) const { return Format("{0}.{1}", record, _server); }

/// Returns the key under which older versions stored `record` for the current login server.
String AuthManager::OldKeyOf(const char* record) const {
    const auto login = AppModel::Settings().Login();
    // The oldest versions had one login server, which wasn't for trials. Its keys didn't contain a name.
    if (!login || !login->IsForTrials) return record;
    // Later versions stored the accounts of https://play.example under http://play.example.
    return KeyOf(record).Replace("https://", "http://");
}

/// Converts the accounts of the oldest versions. They had no worlds. Instead, each application id had its own game
/// server, and this server is a world today. Returns null if there is no account, or if the application id of this
/// build had no server at that time.
Ref<DeviceAuthState> AuthManager::Migrate() {
    const auto guest = AccountStore::Get<AuthServerUserCredentials>("AuthenticateCmd_0");
    const auto authorized = AccountStore::Get<AuthServerUserCredentials>("AuthenticateCmd_1");
    if (!guest && !authorized) return nullptr;
    const auto block = Combine(guest, authorized);
    const int32_t application = BuildSettingsConfig::ApplicationId();
    // The server of application 36 is now the world 2000, and the server of application 24 is the world 2100.
    static const Dictionary<int32_t, int32_t> WorldsOfApplications = {{36, 2000}, {24, 2100}};
    const int32_t world = WorldsOfApplications.GetValueOrDefault(application);
    if (!block->GetUserByPriority() || !world) return nullptr;
    auto state = New<DeviceAuthState>();
    state->CurrentClusterId = world;
    state->ClusterIdToBlock.Add(world, block);
    Log.Warn("Migration completed!");
    return state;
}

void AuthManager::LoadClientData() {
    _clientData = AccountStore::Get<vantrel::ClientData>(KeyOf(ClientDataKey));
    if (!_clientData) _clientData = AccountStore::Get<vantrel::ClientData>(OldKeyOf(ClientDataKey));
    if (!_clientData) _clientData = New<vantrel::ClientData>();
    ConvertLogins(*_clientData);
    if (String::IsNullOrEmpty(_clientData->ClientGuid)) _clientData->ClientGuid = Guid::NewGuid().ToString();
}

/// If this fails and the key of an account isn't on the device yet, throws, because the player could lose this account.
/// If all keys are already on the device, only prepares a warning, which the player sees after the login.
void AuthManager::StoreState() {
    if (!_state) return Log.Warn("Auth state not saved, it's null");
    try {
        AccountStore::Set(KeyOf(StateKey), *_state);
        _stored = Clone(_state);
        _unstored = nullptr;
    } catch (const IOException&) {
        if (!IsEachAccountStored()) throw;
        // WarnOfUnstored() shows this exception after the login.
        _unstored = ExceptionRef::Current();
        Log.Warn("The device doesn't store what is new of the accounts", _unstored);
    }
}

/// Returns true if the device has already stored the keys of all accounts, so that no account is lost if the latest
/// changes can't be stored.
bool AuthManager::IsEachAccountStored() const {
    const auto isStored = [this](int32_t clusterId, const Ref<DeviceUser>& user) {
        // After a logout, an account has no key that could be lost.
        if (!user || !user->Credentials || String::IsNullOrEmpty(user->Credentials->AuthKey)) return true;
        const auto block = _stored ? _stored->ClusterIdToBlock.GetValueOrDefault(clusterId) : nullptr;
        if (!block) return false;
        const auto hasSameKey = [&](const Ref<DeviceUser>& stored) {
            return stored && stored->Credentials && stored->Credentials->AuthKey == user->Credentials->AuthKey;
        };
        return hasSameKey(block->Guest) || hasSameKey(block->NonGuest);
    };
    for (const auto& [id, block] : _state->ClusterIdToBlock)
        if (block && !(isStored(id, block->Guest) && isStored(id, block->NonGuest))) return false;
    return true;
}

void AuthManager::Store() {
    const std::lock_guard lock(_mutex);
    StoreState();
}

void AuthManager::StoreClientData() {
    try {
        AccountStore::Set(KeyOf(ClientDataKey), *_clientData);
    } catch (const IOException&) {
        _unstored = ExceptionRef::Current();
        Log.Warn("The device doesn't store who logged in last", _unstored);
    }
}

/// Shows the warning only once for each failure.
void AuthManager::WarnOfUnstored() {
    ExceptionRef reason;
    {  // GetMessage() needs the lock too, so release it before.
        const std::lock_guard lock(_mutex);
        reason = std::exchange(_unstored, nullptr);
    }
    if (!reason) return;
    GlobalEventHttpCmdError event;
    event.Tag = "Accounts";
    event.FaultDto = New<FaultDto>(reason);
    event.Message = AppModel::Errors().GetMessage(*event.FaultDto, ErrorSource::Auth);
    event.Message->Caption = nullptr;  // without a caption, because the login itself was successful
    StaticEvent::DispatchEnqueue(event);
}

void AuthManager::SetState(Ref<DeviceAuthState> state) {
    const std::lock_guard lock(_mutex);
    _state.Swap(state);
}

Ref<DeviceAuthState> AuthManager::State() const {
    const std::lock_guard lock(_mutex);
    return Clone(_state);
}

Ref<ClientData> AuthManager::ClientData() const {
    const std::lock_guard lock(_mutex);
    return Clone(_clientData);
}

bool AuthManager::HasState() const {
    const std::lock_guard lock(_mutex);
    return static_cast<bool>(_state);
}

Ref<ClusterBlock> AuthManager::Block(int32_t clusterId) const {
    return _state ? _state->ClusterIdToBlock.GetValueOrDefault(clusterId) : nullptr;
}

Ref<ClusterBlock> AuthManager::CurrentBlock() const {
    return _state && _state->CurrentClusterId ? Block(*_state->CurrentClusterId) : nullptr;
}

std::optional<int32_t> AuthManager::GetCurrentClusterId() const {
    const std::lock_guard lock(_mutex);
    return _state ? _state->CurrentClusterId : std::nullopt;
}

Ref<GameCluster> AuthManager::GetCurrentCluster() const {
    const std::lock_guard lock(_mutex);
    const auto block = CurrentBlock();
    return block ? block->Cluster : nullptr;
}

Ref<DeviceUser> AuthManager::GetCurrent() const {
    const std::lock_guard lock(_mutex);
    const auto block = CurrentBlock();
    return block ? block->GetUserByPriority() : nullptr;
}

Ref<GameCluster> AuthManager::GetCluster(int32_t id) const {
    const std::lock_guard lock(_mutex);
    const auto block = Block(id);
    return block ? block->Cluster : nullptr;
}

Ref<DeviceUser> AuthManager::GetDeviceUser(int32_t clusterId) const {
    const std::lock_guard lock(_mutex);
    const auto block = Block(clusterId);
    return block ? block->GetUserByPriority() : nullptr;
}

Ref<DeviceUser> AuthManager::GetGuest(int32_t clusterId) const {
    const std::lock_guard lock(_mutex);
    const auto block = Block(clusterId);
    return block ? block->Guest : nullptr;
}

List<Ref<GameCluster>> AuthManager::GetClusters() const {
    const std::lock_guard lock(_mutex);
    if (!_state) return nullptr;
    auto clusters = List<Ref<GameCluster>>::New();
    for (const auto& [id, block] : _state->ClusterIdToBlock)
        if (block && block->Cluster) clusters.Add(block->Cluster);
    return clusters;
}

Ref<ClusterBlock> AuthManager::GetFirstBlock() const {
    const std::lock_guard lock(_mutex);
    if (_state)
        for (const auto& [id, block] : _state->ClusterIdToBlock)
            if (block && block->GetUserByPriority()) return block;
    return nullptr;
}

List<int32_t> AuthManager::GetUserClusterIds() const {
    auto ids = List<int32_t>::New();
    const std::lock_guard lock(_mutex);
    if (_state)
        for (const auto& [id, block] : _state->ClusterIdToBlock)
            if (block && block->GetUserByPriority()) ids.Add(id);
    return ids;
}

Dictionary<int32_t, List<String>> AuthManager::GetUserIdsByClusters() const {
    const std::lock_guard lock(_mutex);
    if (!_state) return nullptr;
    auto all = Dictionary<int32_t, List<String>>::New();
    for (const auto& [clusterId, block] : _state->ClusterIdToBlock) {
        if (!block) continue;
        auto ids = List<String>::New();
        for (const auto& user : {block->Guest, block->NonGuest})
            if (user && user->Credentials) ids.Add(CreateSocialId(user->Credentials->Id));
        if (ids.Count() > 0) all.Add(clusterId, ids);
    }
    return all;
}

String AuthManager::GetPlayerKey() const {
    const std::lock_guard lock(_mutex);
    return Format("{0}.{1}.{2}", _server, _state && _state->CurrentClusterId ? *_state->CurrentClusterId : -1,
                  AppModel::UserId());
}

String AuthManager::CreateSocialId(int64_t id) { return Format("um{0}", id); }

std::optional<int64_t> AuthManager::TryGetSocialId(const String& socialId) {
    int64_t id = 0;
    if (socialId.ViewOrEmpty().size() > 2 && TryParse(socialId.View().substr(2), id)) return id;
    return std::nullopt;
}

DeviceAuthState& AuthManager::EnsureState() {
    if (!_state) _state = New<DeviceAuthState>();
    return *_state;
}

ClusterBlock& AuthManager::ChangeBlock(int32_t clusterId) {
    auto& blocks = EnsureState().ClusterIdToBlock;
    auto block = New<ClusterBlock>();
    if (const auto old = blocks.GetValueOrDefault(clusterId)) *block = *old;
    blocks.Set(clusterId, block);
    return *block;
}

void AuthManager::SetDeviceUser(int32_t clusterId, const Ref<DeviceUser>& user, bool guest) {
    MainThread::CheckCurrent();
    const std::lock_guard lock(_mutex);
    auto& block = ChangeBlock(clusterId);
    (guest ? block.Guest : block.NonGuest) = user;
    _state->CurrentClusterId = clusterId;
    StoreState();
}

static bool HasEmail(const ClusterBlock& block, const String& email) {
    const auto& user = block.NonGuest;
    return user && user->GlobalCredentials && String::EqualsIgnoreCase(user->GlobalCredentials->Email, email);
}

bool AuthManager::HasEmail(const String& email) const {
    const std::lock_guard lock(_mutex);
    if (_state)
        for (const auto& [id, block] : _state->ClusterIdToBlock)
            if (block && vantrel::HasEmail(*block, email)) return true;
    return false;
}

/// Applies `change` to the credentials of each account that uses this e-mail address, in all worlds. Then stores the
/// accounts. Ignores the guest accounts, because they have no e-mail address.
template <class Change>
void AuthManager::ChangeUsers(const String& email, Change change) {
    MainThread::CheckCurrent();
    const std::lock_guard lock(_mutex);
    if (!_state) return Log.Error("State is null nothing to change");
    for (const int32_t clusterId : _state->ClusterIdToBlock.Keys()) {
        const auto block = Block(clusterId);
        if (!block || !vantrel::HasEmail(*block, email)) continue;
        const auto user = Clone(block->NonGuest);
        change(*user->GlobalCredentials);
        ChangeBlock(clusterId).NonGuest = user;
    }
    StoreState();
}

void AuthManager::ChangeEmails(const String& currentEmail, const String& newEmail) {
    ChangeUsers(currentEmail, [&](GlobalAuthCredentials& credentials) { credentials.Email = newEmail; });
}

void AuthManager::ResetPasswords(const String& email) {
    ChangeUsers(email, [](GlobalAuthCredentials& credentials) { credentials.Password = nullptr; });
}

/// Removes the logins with the key of this account.
static void RemoveLogins(ClientData& data, const DeviceUser& account) {
    if (!account.Credentials) return;
    data.LastSuccessfulLogins.RemoveAll([&](const Ref<DeviceUser>& user) {
        return user->Credentials && user->Credentials->AuthKey == account.Credentials->AuthKey;
    });
}

/// The next login sends the list of successful logins to the authentication service.
void AuthManager::AddSuccessfulLogin() {
    MainThread::DispatchOrEnqueue("AuthManager.AddSuccessfulLogin", [held = Ref(this)] {
        auto& self = *held;
        const std::lock_guard lock(self._mutex);
        const auto block = self.CurrentBlock();
        const auto current = block ? block->GetUserByPriority() : nullptr;
        if (!current) return Log.Error("Can't add successful login, current user is null!");
        RemoveLogins(*self._clientData, *current);
        auto& logins = self._clientData->LastSuccessfulLogins;
        logins.Insert(0, current);
        if (logins.Count() > MaxSuccessfulLogins)
            logins.RemoveRange(MaxSuccessfulLogins, logins.Count() - MaxSuccessfulLogins);
        self.StoreClientData();
    });
}

void AuthManager::RemoveSuccessfulLogin(const DeviceUser& account) {
    MainThread::CheckCurrent();
    const std::lock_guard lock(_mutex);
    RemoveLogins(*_clientData, account);
    StoreClientData();
}

String AuthManager::RequestLocale() {
    const auto server = AppModel::Settings().GameServer();
    const auto credentials = server ? server->Credentials() : nullptr;
    if (credentials) return credentials->Locale;
    const auto device = AppModel::Settings().Device();
    return device ? device->DeviceLocale : String();
}

void AuthManager::RestoreState() {
    MainThread::DispatchOrEnqueue("AuthsManager.RestoreState", [held = Ref(this)] {
        Log.Info("RestoreState");
        const std::lock_guard lock(held->_mutex);
        held->_state = Clone(held->_stored);
    });
}

void AuthManager::SaveState() {
    MainThread::DispatchOrEnqueue("AuthsManager.SaveState", [held = Ref(this)] {
        Log.Info("SaveState");
        held->Store();
    });
}

/// Returns `hash`, or null if the data of the world (`cluster`) contains no server addresses. The authentication
/// service sends this data with its hash, and the next login sends the hash back. If the hash is null, the service
/// sends the data again, so the client gets the missing addresses.
static String HashIfComplete(const Ref<GameCluster>& cluster, const String& hash) {
    return cluster && !cluster->SegmentAddresses.IsNullOrEmpty() ? hash : String();
}

bool AuthManager::Apply(const DeviceAuthAction& action) {
    const std::lock_guard lock(_mutex);
    // Replace or remove the accounts in a world.
    if (const auto& block = action.ReplaceClusterBlockParams) {
        if (const auto& received = block->ClusterBlock) {
            received->ClusterHash = HashIfComplete(received->Cluster, received->ClusterHash);
            EnsureState().ClusterIdToBlock.Set(block->ClusterId, received);
        } else {
            EnsureState().ClusterIdToBlock.Remove(block->ClusterId);
        }
        Log.Info("Cluster block replaced");
        return true;
    }
    // Replace the addresses of a world's servers.
    if (const auto& connection = action.ReplaceConnectionDataParams) {
        auto& block = ChangeBlock(connection->Cluster->Id);
        block.Cluster = connection->Cluster;
        block.ClusterHash = HashIfComplete(connection->Cluster, connection->ClusterHash);
        Log.Info("Cluster connection data replaced");
        return true;
    }
    // Replace the service's own data. The client doesn't use this data, and only sends it back at the next login.
    if (const auto& data = action.ReplaceStateTransparentDataParams) {
        EnsureState().TransparentData = data->TransparentData;
        Log.Info("Cluster transparent data replaced");
        return true;
    }
    // Select the world in which the player plays.
    if (const auto& cluster = action.SetClusterParams) {
        EnsureState().CurrentClusterId = cluster->ClusterId;
        Log.InfoFormat("Cluster setted to: {0}", cluster->ClusterId);
        return true;
    }
    return false;
}

}
