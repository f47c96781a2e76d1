#pragma once

#include <mutex>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class DeviceAuthState;
class GameCluster;
template <class T>
class List;

/// What the device knows of its accounts and of the worlds they play in. From any thread.
class AuthManager : public Object {
public:
    AuthManager() noexcept;
    ~AuthManager() override;

    // Absent as long as nothing is known.
    std::optional<int32_t> GetCurrentClusterId() const;
    Ref<GameCluster> GetCurrentCluster() const;
    List<Ref<GameCluster>> GetClusters() const;

    void SetState(Ref<DeviceAuthState> state);

private:
    mutable std::mutex _mutex;  // of the state and all below it
    Ref<DeviceAuthState> _state;
};

}
