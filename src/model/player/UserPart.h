#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "model/player/FeatureWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

/// \file
/// Brings a feature into the player's state, by one line in the source file of its wrapper, outside of functions:
///
///     VANTREL_USER_PART(HobbyWrapper, HobbyData)
///
/// From then on `user.Get<HobbyWrapper>()` gives it. `HobbyData` is the member of `UserGameData` that it keeps its
/// state in, if there is one: a refresh merges that, and tells the wrapper's `OnChanged` when it came, went or was
/// overwritten. A record with an `Update` of its own tells what that changes. What else happens by itself are the
/// functions of `FeatureWrapper`, and `GetNextEvent` if the wrapper is an `INormalizable`.

namespace vantrel {

/// A feature as `UserWrapper` knows it.
struct UserPart {
    int32_t* Index;
    Ref<FeatureWrapper> (*Make)(UserWrapper& owner);

    template <class Wrapper>
    static constexpr UserPart Of() {
        return {&UserPartIndex<Wrapper>,
                [](UserWrapper& owner) -> Ref<FeatureWrapper> { return New<Wrapper>(owner); }};
    }
};

/// A member of `UserGameData` that is merged; all others are replaced by what the server sent.
struct UserRecord {
    uint32_t Offset;
    void (*Merge)(UserEditGuard& user, UserGameData& held, const UserGameData& received);

    /// Null for a member that is replaced.
    static const UserRecord* Find(const MemberInfo& member) noexcept;

    template <auto Member, class Wrapper = void>
    static void MergeMember(UserEditGuard& user, UserGameData& held, const UserGameData& received) {
        using Record = typename std::remove_reference_t<decltype(held.*Member)>::Target;
        const bool tellsItself = IUpdatable<Record> && held.*Member && received.*Member;
        const bool isKnown = held.*Member || received.*Member;
        UpdatableUtils::Update(user, held.*Member, received.*Member);
        if constexpr (!std::is_void_v<Wrapper>) {
            if (tellsItself || !isKnown) return;
            auto& wrapper = user.Get<Wrapper>();
            wrapper.OnDataReplaced();
            if constexpr (requires { wrapper.OnChanged.Enqueue(); }) wrapper.OnChanged.Enqueue();
        }
    }
};

}

/// The linker gathers these pointers from all sources.
#define VANTREL_USER_PART(Wrapper, ...)                                                                     \
    static constexpr ::vantrel::UserPart userPart##Wrapper = ::vantrel::UserPart::Of<::vantrel::Wrapper>(); \
    [[gnu::section("vantrel_user_parts"),                                                                   \
      gnu::used]] static const ::vantrel::UserPart* const userPartEntry##Wrapper = &userPart##Wrapper;      \
    __VA_OPT__(VANTREL_USER_RECORD(__VA_ARGS__, ::vantrel::Wrapper))
/// For a record that isn't the one of a wrapper: merges it.
#define VANTREL_USER_RECORD(Name, ...)                                                                   \
    static constexpr ::vantrel::UserRecord userRecord##Name = {                                          \
        offsetof(::vantrel::UserGameData, Name),                                                         \
        &::vantrel::UserRecord::MergeMember<&::vantrel::UserGameData::Name __VA_OPT__(, ) __VA_ARGS__>}; \
    [[gnu::section("vantrel_user_records"),                                                              \
      gnu::used]] static const ::vantrel::UserRecord* const userRecordEntry##Name = &userRecord##Name;
