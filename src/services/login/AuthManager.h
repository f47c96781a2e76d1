#pragma once

#include <mutex>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class ClusterBlock;
class DeviceAuthState;
class DeviceUser;
class GameCluster;
template <class T>
class List;

/// What the device knows of its accounts and of the worlds they play in. From any thread.
class AuthManager : public Object {
public:
    AuthManager() noexcept;
    ~AuthManager() override;

    /// As the game server writes an account's id: "um12".
    static String CreateSocialId(int64_t id);

    // Absent as long as nothing is known.
    /// The account that the next login uses.
    Ref<DeviceUser> GetCurrent() const;
    std::optional<int32_t> GetCurrentClusterId() const;
    Ref<GameCluster> GetCurrentCluster() const;
    List<Ref<GameCluster>> GetClusters() const;

    void SetState(Ref<DeviceAuthState> state);

private:
    /// Under the lock.
    Ref<ClusterBlock> CurrentBlock() const;

    mutable std::mutex _mutex;  // of the state and all below it
    Ref<DeviceAuthState> _state;
};

}
