#pragma once

#include <utility>

#include "base/Registry.h"
#include "model/commands/RequestDto.h"

/// \file
/// Fills the members of `RequestDto`. Each feature, such as messages or quests, registers the members that it owns.
/// Write this in a source file, outside of functions:
///
///     VANTREL_REQUEST_FIELD(MessagesMarkAsReadIds,
///         .Purge = [](UserEditGuard& user) { return user.Messages().PurgeReadMessages(); },
///         .Undo = [](UserEditGuard& user, const List<int64_t>& ids) { user.Messages().UndoPurgeReadMessages(ids); },
///         .Apply = [](UserEditGuard& user) { user.Messages().ApplyReadMessages(); })
///
/// A new member must be added to the list below. If it has an `Undo` or an `Apply`, it must also be added to the orders
/// in RequestResponseManager.cpp.

/// The members of `RequestDto` that are registered with `VANTREL_REQUEST_FIELD`, in the order in which they are filled.
/// `RequestResponseManager` fills the other members itself.
#define VANTREL_REQUEST_FIELDS(X)     \
    X(MessagesMarkAsReadIds)          \
    X(MessagesRemoveIds)              \
    X(GlobalMessagesMarkAsReadIds)    \
    X(ReadAchievementDtos)            \
    X(ClickedResourceBuildingIds)     \
    X(KnownQuestIds)                  \
    X(LastKnownMessageId)             \
    X(DenyLowLevelUserSendMessage)    \
    X(FavoriteUsers)                  \
    X(FavoriteLocations)              \
    X(UpdatedSettings)                \
    X(UpdatedChatSettings)            \
    X(LastVipChatMessageId)           \
    X(DragonHitsMade)                 \
    X(OpenedBoxes)                    \
    X(MarkedQuestsAsRead)             \
    X(KnownAllianceEffectsUpdateTime) \
    X(KnownServiceMessageIds)

namespace vantrel {

class UserEditGuard;

enum class RequestFieldId : uint8_t {
#define X(Name) Name,
    VANTREL_REQUEST_FIELDS(X)
#undef X
        Count
};

template <class T>
struct RequestFieldSteps {
    /// Returns the player's actions that the next request reports, or null if there are none. Also removes these
    /// actions from the player's data, so that they aren't sent twice.
    T (*Purge)(UserEditGuard& user) = nullptr;
    /// Called if the request has failed. Stores the actions again, so that the next request contains them.
    void (*Undo)(UserEditGuard& user, const T& value) = nullptr;
    /// Called instead of `Undo` if the server has replaced the player's state since the failed request was created. The
    /// new state lacks the actions in `value`, so they must be repeated.
    ///
    /// By default, `Undo` stores the actions again, and then `Apply` repeats them. But `Apply` repeats all stored
    /// actions, also newer ones that the new state already contains. Set this function if this does harm. For example,
    /// the player would get the resources of a building twice.
    void (*UndoOnNewState)(UserEditGuard& user, const T& value) = nullptr;
    /// Called after the server has replaced the player's state. Repeats the player's actions that the server doesn't
    /// know yet.
    void (*Apply)(UserEditGuard& user) = nullptr;
};

/// A member of `RequestDto` that a feature has registered, with the functions that `RequestResponseManager` calls.
struct RequestField {
    RequestFieldId Id;
    void (*Purge)(UserEditGuard& user, RequestDto& dto);
    void (*TakeBack)(UserEditGuard& user, RequestDto& dto, bool isNewState);
    void (*Apply)(UserEditGuard& user);
    /// Returns true if this member of `dto` contains actions of the player.
    bool (*HasActions)(const RequestDto& dto);
    bool (*HasUndo)();

    template <auto Member, const auto& Steps>
    static constexpr RequestField Of(RequestFieldId id) {
        return {id, [](UserEditGuard& user, RequestDto& dto) { dto.*Member = Steps.Purge(user); },
                [](UserEditGuard& user, RequestDto& dto, bool isNewState) {
                    // This function is called when a request has failed, and again before the request is repeated.
                    // Clear the member, so that the second call doesn't restore the actions again.
                    if (dto.*Member) Return(Steps, user, std::exchange(dto.*Member, {}), isNewState);
                },
                Steps.Apply, [](const RequestDto& dto) { return Steps.Undo && dto.*Member; },
                [] { return Steps.Undo != nullptr; }};
    }

private:
    template <class T>
    static void Return(const RequestFieldSteps<T>& steps, UserEditGuard& user, const T& value, bool isNewState) {
        if (isNewState && steps.UndoOnNewState) return steps.UndoOnNewState(user, value);
        if (steps.Undo) steps.Undo(user, value);
        if (isNewState && steps.Apply) steps.Apply(user);
    }
};

}

/// Registers the functions of a feature for the member `Name` of `RequestDto`. They fill the member, and restore the
/// player's actions if the request fails. The top of this file has an example.
#define VANTREL_REQUEST_FIELD(Name, ...)                                                                             \
    static constexpr ::vantrel::RequestFieldSteps<decltype(::vantrel::RequestDto::Name)> requestFieldSteps##Name = { \
        __VA_ARGS__};                                                                                                \
    static constexpr ::vantrel::RequestField requestField##Name =                                                    \
        ::vantrel::RequestField::Of<&::vantrel::RequestDto::Name, requestFieldSteps##Name>(                          \
            ::vantrel::RequestFieldId::Name);                                                                        \
    VANTREL_REGISTER(requestField##Name)
