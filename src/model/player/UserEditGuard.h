#pragma once

#include "model/player/UserReadGuard.h"

namespace vantrel {

class AllianceResponseDto;
class FeatureWrapper;

/// A read guard that also gives the editable wrappers.
class UserEditGuard : public UserReadGuard {
public:
    explicit UserEditGuard(Ref<UserWrapper> wrapper, bool allowNested = false, bool tryEnter = false);
    ~UserEditGuard() override;

    void Dispose() noexcept override;

    /// Merges the state as the server sent it into the player's.
    void UpdateOnFullUserRefresh(const Ref<UserGameData>& received);
    /// The same for that of the player's alliance.
    void UpdateOnFullAllianceRefresh(const AllianceResponseDto& received);

    /// The edit guard of the calling thread, or null.
    static UserEditGuard* Current() noexcept;

    template <class Wrapper>
    Wrapper& Get() const {
        return *static_cast<Wrapper*>(Part(UserPartIndex<Wrapper>));
    }
#define X(Name, Wrapper, Queries) \
    vantrel::Wrapper& Name() const { return Get<vantrel::Wrapper>(); }
    VANTREL_USER_WRAPPERS(X)
#undef X
    const List<Ref<FeatureWrapper>>& Parts() const;

protected:
    const char* ClassName() const noexcept override { return "UserEditGuard"; }
};

}
