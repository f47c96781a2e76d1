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

/// The login, or a link, asks the player something.
struct GlobalEventAskQuestion {
    Ref<AskQuestionParams> Params;
    /// Gets the chosen option, or none.
    Action<const Ref<QuestionOption>&> ResultCallback;
    /// The player couldn't be asked.
    Action<> ErrorCallback;
    /// A login that runs goes on first; its end would close the question.
    bool IsAfterLogin = false;
};

/// What the device knows of its accounts and of the worlds they play in. Asked from any thread; what it hands out is
/// never changed, only replaced.
class AuthManager : public Object {
public:
    AuthManager() noexcept;
    ~AuthManager() override;

    /// Brings back what the device has stored. On the main thread.
    void Initialize();
    /// Before each login: the same, if it couldn't be read yet or was another login server's. Throws an `IOException`
    /// when it still can't: an account that isn't known must not be replaced by a new one.
    void Load();
    /// After a login: tells the player if the device didn't store what it should.
    void WarnOfUnstored();

    bool HasState() const;
    bool HasGuest(int32_t clusterId) const { return static_cast<bool>(GetGuest(clusterId)); }
    // Absent as long as nothing is known.
    /// The account that the next login uses.
    Ref<DeviceUser> GetCurrent() const;
    std::optional<int32_t> GetCurrentClusterId() const;
    Ref<GameCluster> GetCurrentCluster() const;
    Ref<GameCluster> GetCluster(int32_t id) const;
    List<Ref<GameCluster>> GetClusters() const;
    Ref<DeviceUser> GetDeviceUser(int32_t clusterId) const;
    Ref<DeviceUser> GetGuest(int32_t clusterId) const;
    /// The first world that the device has an account in.
    Ref<ClusterBlock> GetFirstBlock() const;
    /// Under which the device keeps what it knows of who plays now: elsewhere the same number may be somebody else's.
    String GetPlayerKey() const;
    int32_t GetUsersCount() const { return GetUserClusterIds().Count(); }
    List<int32_t> GetUserClusterIds() const;
    /// Whether an account on this device logs in with that address.
    bool HasEmail(const String& email) const;
    /// The ids of the accounts of each world, a guest's first; absent as long as nothing is known.
    Dictionary<int32_t, List<String>> GetUserIdsByClusters() const;

    // Changes by the player, on the main thread.
    void SetDeviceUser(int32_t clusterId, const Ref<DeviceUser>& user, bool guest);
    void ChangeEmails(const String& currentEmail, const String& newEmail);
    void ResetPasswords(const String& email);
    /// Notes the current account as the last one that got in. From any thread.
    void AddSuccessfulLogin();

    /// As the game server writes an account's id: "um12".
    static String CreateSocialId(int64_t id);
    static std::optional<int64_t> TryGetSocialId(const String& socialId);

    /// The language that the services answer in.
    static String RequestLocale();

    // Changes by the authentication service, from any thread.
    /// A copy; absent as long as nothing is known.
    Ref<DeviceAuthState> State() const;
    /// False for an action that asks for something else than a change of the accounts.
    bool Apply(const DeviceAuthAction& action);
    /// Drops what wasn't stored.
    void RestoreState();
    void SaveState();
    /// Here and now. Throws only if the keys of an account would be lost.
    void Store();

    Ref<vantrel::ClientData> ClientData() const;
    /// Whether the authentication service has let an account in since the program started.
    bool IsAuthenticated() const noexcept { return _isAuthenticated.load(std::memory_order_relaxed); }
    void SetIsAuthenticated(bool is) noexcept { _isAuthenticated.store(is, std::memory_order_relaxed); }

    /// For tests.
    void SetState(Ref<DeviceAuthState> state);

private:
    // Under the lock.
    Ref<ClusterBlock> CurrentBlock() const;
    Ref<ClusterBlock> Block(int32_t clusterId) const;
    DeviceAuthState& EnsureState();
    /// The world's accounts as a copy in their place, to be changed.
    ClusterBlock& ChangeBlock(int32_t clusterId);
    /// Throws only if the keys of an account would be lost.
    void StoreState();
    bool IsEachAccountStored() const;
    void StoreClientData();
    void LoadClientData();
    /// Each login server has a record of its own, and is sent no other.
    String KeyOf(const char* record) const;
    /// Out of what older versions stored for all login servers together.
    Ref<DeviceAuthState> InheritState() const;
    Ref<vantrel::ClientData> InheritClientData() const;
    static Ref<DeviceAuthState> Migrate();

    template <class Change>
    void ChangeUsers(const String& email, Change change);

    mutable std::mutex _mutex;  // of the state and the client data
    Ref<DeviceAuthState> _state;
    Ref<DeviceAuthState> _stored;  // as the device has it
    Ref<vantrel::ClientData> _clientData;
    String _server;  // whose accounts these are
    bool _isLoaded = false;
    ExceptionRef _unstored;  // why something wasn't stored, until the player is told
    std::atomic<bool> _isAuthenticated = false;
};

}
