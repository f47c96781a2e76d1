#pragma once

#include "model/player/UserReadGuard.h"

namespace vantrel {

class AllianceResponseDto;
class FeatureWrapper;

/// Locks the player's state, so that the caller can read and change it. Each feature of the game has a wrapper class,
/// which reads and changes the feature's part of the state. For example, `user.Skills()` returns the wrapper of the
/// skills.
class UserEditGuard : public UserReadGuard {
public:
    explicit UserEditGuard(Ref<UserWrapper> wrapper, bool tryEnter = false);
    ~UserEditGuard() override;

    void Dispose() noexcept override;

    /// Merges a complete state from the server into the player's state.
    void UpdateOnFullUserRefresh(const Ref<UserGameData>& received);
    /// Merges the complete data of the player's alliance from the server into the player's state.
    void UpdateOnFullAllianceRefresh(const AllianceResponseDto& received);

    /// Returns the edit guard of the calling thread, or null.
    static UserEditGuard* Current() noexcept;

    template <class Wrapper>
    Wrapper& Get() const {
        return *static_cast<Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
#define X(Name, Wrapper) \
    vantrel::Wrapper& Name() const { return Get<vantrel::Wrapper>(); }
    VANTREL_USER_WRAPPERS(X)
#undef X
    const List<Ref<FeatureWrapper>>& Parts() const;
};

}
