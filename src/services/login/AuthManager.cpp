#include "services/login/AuthManager.h"

#include "core/ModelManager.h"
#include "services/login/DeviceAuthState.h"

namespace vantrel {

VANTREL_MANAGER(Auth, AuthManager)

AuthManager::AuthManager() noexcept = default;
AuthManager::~AuthManager() = default;

void AuthManager::SetState(Ref<DeviceAuthState> state) {
    const std::lock_guard lock(_mutex);
    _state.Swap(state);
}

std::optional<int32_t> AuthManager::GetCurrentClusterId() const {
    const std::lock_guard lock(_mutex);
    return _state ? _state->CurrentClusterId : std::nullopt;
}

Ref<GameCluster> AuthManager::GetCurrentCluster() const {
    const std::lock_guard lock(_mutex);
    if (!_state || !_state->CurrentClusterId) return nullptr;
    const auto* block = _state->ClusterIdToBlock.Find(*_state->CurrentClusterId);
    return block && *block ? (*block)->Cluster : nullptr;
}

List<Ref<GameCluster>> AuthManager::GetClusters() const {
    const std::lock_guard lock(_mutex);
    if (!_state) return nullptr;
    auto clusters = List<Ref<GameCluster>>::New();
    for (const auto& [id, block] : _state->ClusterIdToBlock)
        if (block && block->Cluster) clusters.Add(block->Cluster);
    return clusters;
}

}
