#pragma once

#include <atomic>
#include <mutex>
#include <optional>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class AskQuestionParams;
class ClientData;
class ClusterBlock;
class DeviceAuthAction;
class DeviceAuthState;
class DeviceUser;
class GameCluster;
class QuestionOption;

/// Raise this event to ask the player a question. For example, the login can ask which account to use. A link that
/// changes an account asks for confirmation.
struct GlobalEventAskQuestion {
    Ref<AskQuestionParams> Params;
    /// Receives the selected option, or null if none was selected.
    Action<const Ref<QuestionOption>&> ResultCallback;
    /// Called if the question couldn't be shown.
    Action<> ErrorCallback;
    /// If true, the question is shown only after a running login has ended, because the end of the login would close
    /// it.
    bool IsAfterLogin = false;
};

/// Stores the device's accounts and the worlds that they play in. The getters are thread-safe. Returned objects never
/// change; updates replace them.
class AuthManager : public Object {
public:
    AuthManager() noexcept;
    ~AuthManager() override;

    /// Loads the stored accounts. Call this on the main thread.
    void Initialize();
    /// Call this before each login. Loads the accounts if this has failed before or if the login server has changed.
    /// Throws an `IOException` if the accounts can't be read. In this case, don't log in, because the login would
    /// create a new account and replace the stored one.
    void Load();
    /// Call this after a login. Shows a warning if the accounts couldn't be stored on the device.
    void WarnOfUnstored();

    bool HasState() const;
    bool HasGuest(int32_t clusterId) const { return static_cast<bool>(GetGuest(clusterId)); }
    // The device's accounts and their worlds (clusters). The results are null or empty until the accounts are loaded.
    /// Returns the account that the next login will use.
    Ref<DeviceUser> GetCurrent() const;
    std::optional<int32_t> GetCurrentClusterId() const;
    Ref<GameCluster> GetCurrentCluster() const;
    Ref<GameCluster> GetCluster(int32_t id) const;
    List<Ref<GameCluster>> GetClusters() const;
    Ref<DeviceUser> GetDeviceUser(int32_t clusterId) const;
    Ref<DeviceUser> GetGuest(int32_t clusterId) const;
    /// Returns the accounts of the first world (cluster) in which the device has an account.
    Ref<ClusterBlock> GetFirstBlock() const;
    /// Returns the key under which the device stores data about the current player. It contains the login server and
    /// the world, because players of different worlds can have the same id.
    String GetPlayerKey() const;
    int32_t GetUsersCount() const { return GetUserClusterIds().Count(); }
    List<int32_t> GetUserClusterIds() const;
    /// Returns true if an account on this device logs in with this e-mail address.
    bool HasEmail(const String& email) const;
    /// Returns the ids of the device's accounts, by world (cluster). The guest account comes first. Returns null if the
    /// accounts aren't loaded yet.
    Dictionary<int32_t, List<String>> GetUserIdsByClusters() const;

    // Changes by the player. Call these on the main thread.
    void SetDeviceUser(int32_t clusterId, const Ref<DeviceUser>& user, bool guest);
    void ChangeEmails(const String& currentEmail, const String& newEmail);
    void ResetPasswords(const String& email);
    /// Adds the current account to the list of successful logins. Thread-safe.
    void AddSuccessfulLogin();
    /// Call this after a logout. Removes the account from the list of successful logins, which contains its key.
    void RemoveSuccessfulLogin(const DeviceUser& account);

    /// Converts an account id to the format of the game server, such as "um12".
    static String CreateSocialId(int64_t id);
    static std::optional<int64_t> TryGetSocialId(const String& socialId);

    /// Returns the language in which the services should answer.
    static String RequestLocale();

    // The login uses these functions to apply the answers of the authentication service. They are thread-safe.
    /// Returns a copy of the accounts, or null if they aren't loaded yet.
    Ref<DeviceAuthState> State() const;
    /// Carries out an action of the authentication service if it changes the accounts. Returns false for other actions.
    bool Apply(const DeviceAuthAction& action);
    /// Discards changes that weren't stored.
    void RestoreState();
    void SaveState();
    /// Stores the accounts at once, while SaveState() can do it later on the main thread. Throws if this fails and the
    /// key of an account isn't on the device yet, because the player would lose this account.
    void Store();

    Ref<vantrel::ClientData> ClientData() const;
    /// Returns true if the authentication service has accepted a login since the last call of Initialize().
    bool IsAuthenticated() const noexcept { return _isAuthenticated.load(std::memory_order_relaxed); }
    void SetIsAuthenticated(bool is) noexcept { _isAuthenticated.store(is, std::memory_order_relaxed); }

    /// For tests.
    void SetState(Ref<DeviceAuthState> state);

private:
    // Call these functions only while `_mutex` is held.
    Ref<ClusterBlock> CurrentBlock() const;
    Ref<ClusterBlock> Block(int32_t clusterId) const;
    DeviceAuthState& EnsureState();
    /// Replaces the accounts of a world (cluster) by a copy, and returns the copy for changes. Other threads may still
    /// read the old object.
    ClusterBlock& ChangeBlock(int32_t clusterId);
    /// Like Store(), but doesn't lock `_mutex`.
    void StoreState();
    bool IsEachAccountStored() const;
    void StoreClientData();
    void LoadClientData();
    /// Returns the key under which the preferences contain a record of the current login server. Each login server has
    /// its own records, so that the client never sends a server the accounts of another one.
    String KeyOf(const char* record) const;
    String OldKeyOf(const char* record) const;
    static Ref<DeviceAuthState> Migrate();

    template <class Change>
    void ChangeUsers(const String& email, Change change);

    mutable std::mutex _mutex;  // protects the state and the client data
    Ref<DeviceAuthState> _state;
    Ref<DeviceAuthState> _stored;  // the state as it is stored on the device
    Ref<vantrel::ClientData> _clientData;
    String _server;  // login server that the accounts belong to
    bool _isLoaded = false;
    ExceptionRef _unstored;  // reason for a failed attempt to store data, until the player is warned
    std::atomic<bool> _isAuthenticated = false;
};

}
