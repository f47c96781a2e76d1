#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

#include "base/Register.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

/// \file
/// Adds a feature to the player's state. Write one line in the source file of its wrapper, outside of functions:
///
///     VANTREL_USER_PART(HobbyWrapper, UserHobbyData, "hob")
///
/// Then `user.Get<HobbyWrapper>()` returns the wrapper. `GameData().Get<UserHobbyData>()` returns the record, which is
/// the feature's data in the player's state. The server sends it with the JSON name "hob". The record is optional.
/// Records that several features share are members of `UserGameData`. Use the name of the member for them:
/// `VANTREL_USER_PART(SkillWrapper, SkillData)`.
///
/// Each refresh merges the record. It raises the wrapper's `OnChanged` if the record was added, removed or overwritten.
/// A record with its own `Update` function must raise events itself. To react to a refresh or to the time, override
/// functions of `FeatureWrapper`, or implement `INormalizable`.

namespace vantrel {

/// An entry in the list of all features that have a wrapper. Make() creates the wrapper of the feature. `UserWrapper`
/// stores all wrappers in a list, and writes the wrapper's position in this list to `Index`.
struct UserPart {
    int32_t* Index;
    Ref<FeatureWrapper> (*Make)(UserWrapper& owner);

    template <class Wrapper>
    static constexpr UserPart Of() {
        return {&UserPartIndex<Wrapper>,
                [](UserWrapper& owner) -> Ref<FeatureWrapper> { return New<Wrapper>(owner); }};
    }
};

/// Merges the data of one feature (`received`) from the server into the player's state (`record`). Then notifies the
/// feature's wrapper and raises its `OnChanged`. If the class `Record` has its own function Update() for the merge,
/// that function must raise the events.
template <class Wrapper, class Record>
void MergeUserRecord(UserEditGuard& user, Ref<Record>& record, const Ref<Record>& received) {
    const bool notifiesItself = IUpdatable<Record> && record && received;
    const bool hasData = record || received;
    UpdatableUtils::Update(user, record, received);
    if constexpr (!std::is_void_v<Wrapper>) {
        if (notifiesItself || !hasData) return;
        auto& wrapper = user.Get<Wrapper>();
        wrapper.OnDataReplaced();
        if constexpr (requires { wrapper.OnChanged.Enqueue(); }) wrapper.OnChanged.Enqueue();
    }
}

/// Says how a member of `UserGameData` is merged with the data from the server. Members without such an entry are
/// replaced.
struct UserRecord {
    uint32_t Offset;
    void (*Merge)(UserEditGuard& user, UserGameData& held, const UserGameData& received);

    /// Returns how this member is merged, or null if it is replaced.
    static const UserRecord* Find(const MemberInfo& member) noexcept;

    template <auto Member, class Wrapper = void>
    static constexpr UserRecord Of(uint32_t offset) {
        return {offset, [](UserEditGuard& user, UserGameData& held, const UserGameData& received) {
                    MergeUserRecord<Wrapper>(user, held.*Member, received.*Member);
                }};
    }
};

/// A part of the player's state that belongs to only one feature, see `UserRecords`.
struct OwnUserRecord {
    int32_t* Index;
    MemberInfo Member;  // the offset is set later
    void (*Merge)(UserEditGuard& user, UserRecords& held, UserRecords& received);

    template <class Wrapper, class Record>
    static constexpr OwnUserRecord Of(const char* name, std::string_view json, std::string_view prefix) {
        return {&UserRecordIndex<Record>,
                registration::Stored(name, MemberKind::Field, TypeOf<Record>, 0, json, prefix),
                [](UserEditGuard& user, UserRecords& held, UserRecords& received) {
                    MergeUserRecord<Wrapper>(user, held.Get<Record>(), received.Get<Record>());
                }};
    }
};
}

/// Registers the wrapper of a feature. The other parameters name the data of the feature in the player's state. The
/// start of this file has an example.
#define VANTREL_USER_PART(Wrapper, ...)                                                                                \
    static constexpr ::vantrel::UserPart userPart##Wrapper = ::vantrel::UserPart::Of<::vantrel::Wrapper>();            \
    VANTREL_REGISTER(userPart##Wrapper)                                                                                \
    __VA_OPT__(VANTREL_THIRD(__VA_ARGS__, VANTREL_OWN_USER_RECORD, VANTREL_SHARED_USER_RECORD, )(Wrapper, __VA_ARGS__))
#define VANTREL_THIRD(First, Second, Third, ...) Third
#define VANTREL_SHARED_USER_RECORD(Wrapper, Name) VANTREL_USER_RECORD(Name, ::vantrel::Wrapper)
#define VANTREL_OWN_USER_RECORD(Wrapper, Type, Json)                                                      \
    static constexpr ::vantrel::OwnUserRecord ownUserRecord##Type =                                       \
        ::vantrel::OwnUserRecord::Of<::vantrel::Wrapper, ::vantrel::Type>(#Type, Json, ",\"" Json "\":"); \
    VANTREL_REGISTER(ownUserRecord##Type)
/// Registers that the member `Name` of `UserGameData` is merged with the data from the server, and not replaced by it.
/// Use this for members that don't belong to a single wrapper.
#define VANTREL_USER_RECORD(Name, ...)                                                        \
    static constexpr ::vantrel::UserRecord userRecord##Name =                                 \
        ::vantrel::UserRecord::Of<&::vantrel::UserGameData::Name __VA_OPT__(, ) __VA_ARGS__>( \
            offsetof(::vantrel::UserGameData, Name));                                         \
    VANTREL_REGISTER(userRecord##Name)
