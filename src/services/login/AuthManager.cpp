/*
 * Answers questions about the current cluster and its user from a single state object, which
 * SetState() replaces as a whole. The public readers take the mutex first and return an empty
 * value while there is no state.
 */
#include "services/login/AuthManager.h"

#include "base/text/Format.h"
#include "core/ModelManager.h"
#include "services/login/DeviceAuthState.h"

namespace vantrel {

VANTREL_MANAGER(Auth, AuthManager)

AuthManager::AuthManager() noexcept = default;
AuthManager::~AuthManager() = default;

void AuthManager::SetState(Ref<DeviceAuthState> state) {
    const std::lock_guard lock(_mutex);
    // The parameter now holds the old state. It is destroyed after the lock, so the mutex is
    // already free when this reference is dropped.
    _state.Swap(state);
}

std::optional<int32_t> AuthManager::GetCurrentClusterId() const {
    const std::lock_guard lock(_mutex);
    return _state ? _state->CurrentClusterId : std::nullopt;
}

// Doesn't lock, because its callers already hold the mutex and a std::mutex can't be locked twice
// by one thread.
Ref<ClusterBlock> AuthManager::CurrentBlock() const {
    return _state && _state->CurrentClusterId ? _state->ClusterIdToBlock.GetValueOrDefault(*_state->CurrentClusterId)
                                              : nullptr;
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

String AuthManager::CreateSocialId(int64_t id) { return Format("um{0}", id); }

// Null means that there is no state yet. A state without usable clusters gives an empty list.
List<Ref<GameCluster>> AuthManager::GetClusters() const {
    const std::lock_guard lock(_mutex);
    if (!_state) return nullptr;
    auto clusters = List<Ref<GameCluster>>::New();
    for (const auto& [id, block] : _state->ClusterIdToBlock)
        if (block && block->Cluster) clusters.Add(block->Cluster);
    return clusters;
}

}
